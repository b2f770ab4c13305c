export interface Links {
  /** Web, "tel:" and "mailto:" addresses. Rejects when nothing on the phone opens it. */
  openUrl(url: string): Promise<void>;
  canOpenUrl(url: string): Promise<boolean>;
  openAppSettings(): Promise<void>;
  openLocationSettings(): Promise<void>;
}
