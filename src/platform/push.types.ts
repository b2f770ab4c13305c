export type PushChannel = {
  id: string;
  name: string;
  importance: 'default' | 'high' | 'max';
  sound?: string;
  vibrationPattern?: number[];
  showBadge?: boolean;
};

export type PushPermission = {
  status: 'granted' | 'denied' | 'undetermined';
  granted: boolean;
  canAskAgain: boolean;
};

/** What a push carries beside its text. It comes from outside: read it with a schema. */
export type PushPayload = { identifier: string; title: string | null; body: string | null; data: unknown };

export interface PushService {
  createChannel(channel: PushChannel): Promise<void>;
  getPermission(): Promise<PushPermission>;
  requestPermission(): Promise<PushPermission>;
  /** The token of the platform's push service for this phone and the app's push project. */
  getDeviceToken(projectId: string): Promise<string>;
  /** No push reaches this phone until a token is asked for again. Fails without a network. */
  deleteDeviceToken(): Promise<void>;
  onTokenChange(listener: (token: string) => void): () => void;
  /** A push that came while the app was open. */
  onReceived(listener: (push: PushPayload) => void): () => void;
  onTapped(listener: (push: PushPayload) => void): () => void;
  /** The tap that opened the app, once; null when the app was opened otherwise. */
  takeLaunchTap(): Promise<PushPayload | null>;
  /** How pushes show while the app is open. */
  setForegroundPresentation(presentation: { banner: boolean; sound: boolean; badge: boolean }): void;
}
