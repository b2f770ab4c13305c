import { createContext, type ReactNode, useContext, useEffect, useEffectEvent } from 'react';
import { View } from 'react-native';
import { FrameRevealContext, useRevealed } from './frame_scroll';

/** The landmark to which the page leads just now; the page forgets it once its children have heard of it. */
export const AimContext = createContext<string | null>(null);

/** Whether this waits for the buyer now: a kind of turn, or the landmark of its card. Only then is its button yellow. */
export const DueContext = createContext<(turn: string) => boolean>(() => true);

/** For what has to unfold before the place inside it can be seen. */
export function useAimed(isMeant: (place: string) => boolean, open: () => void): void {
  const aim = useContext(AimContext);
  const hear = useEffectEvent((place: string) => isMeant(place) && open());
  useEffect(() => {
    if (aim) hear(aim);
  }, [aim]);
}

type LandmarkProps = {
  place: string;
  /** It comes by itself as soon as this is so. */
  isUrgent?: boolean;
  children: ReactNode;
};

/** A place that comes into sight when the page leads there. */
export function Landmark({ place, isUrgent = false, children }: LandmarkProps) {
  const box = useRevealed(isUrgent ? 1 : 0);
  const reveal = useContext(FrameRevealContext);
  useAimed(
    (asked) => asked === place,
    () => reveal(box.current),
  );
  return (
    <View ref={box} collapsable={false}>
      {children}
    </View>
  );
}
