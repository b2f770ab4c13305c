export interface AppIdentity {
  /** The identifier that the platform reports for the installed app. */
  applicationId(): string;
  versionName(): string;
  versionCode(): number;
  /** The `extra` section of the app's configuration, empty when there is none. */
  extra(): Record<string, unknown>;
  /** The origin that serves this page in the browser build; null on the phone. */
  pageOrigin(): string | null;
}
