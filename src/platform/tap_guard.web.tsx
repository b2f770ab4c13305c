import { type MouseEvent, type ReactNode, useState } from 'react';
import { beginTap, endTap, forgetTap } from './double_tap';

export { Modal } from 'react-native';

const isFinger = ({ nativeEvent }: MouseEvent) => (nativeEvent as PointerEvent).pointerType === 'touch';

/** In the browser a button is pressed by the click that follows a touch. A mouse, a keyboard and a screen reader click, too. */
export function TapGuard({ children }: { children: ReactNode }) {
  const [touch] = useState({ beganMs: 0, isBlind: false });
  const drop = (event: MouseEvent) => {
    event.stopPropagation();
    event.preventDefault();
  };
  const press = (event: MouseEvent) => {
    if (!isFinger(event)) return;
    const { timeStamp, clientX: x, clientY: y, target } = event;
    touch.isBlind = beginTap({ atMs: touch.beganMs, x, y, view: target as Element });
    if (touch.isBlind) drop(event);
    endTap({ atMs: timeStamp, x, y });
  };
  const noteMiss = (event: MouseEvent) => {
    // Who taps a field calls the keyboard, and that moves the page.
    if (isFinger(event) && !(event.target as Element).matches('input, textarea')) forgetTap();
  };
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: It only listens to what is pressed inside.
    // biome-ignore lint/a11y/useKeyWithClickEvents: The same.
    <div
      style={{ display: 'contents' }}
      onPointerDownCapture={({ timeStamp }) => {
        touch.beganMs = timeStamp;
      }}
      onClickCapture={press}
      onClick={noteMiss}
      // The browser's map would zoom for a double tap that began on a button above it.
      onDoubleClickCapture={(event) => touch.isBlind && drop(event)}
    >
      {children}
    </div>
  );
}
