import { simulatedPush } from './push.web';

let source: EventSource | null = null;
let heldToken = '';

/** Waits for the pushes that the local service sends to this phone's token. Any other service has no such address. */
export function receivePushes(token: string): void {
  if (token === heldToken || typeof EventSource === 'undefined') return;
  heldToken = token;
  source?.close();
  source = new EventSource(`/control/pushes?token=${encodeURIComponent(token)}`);
  source.onmessage = ({ data }) => simulatedPush.show(JSON.parse(data));
}

export function endPushes(): void {
  source?.close();
  heldToken = '';
}
