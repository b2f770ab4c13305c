import { type ReactNode, useCallback, useContext, useEffect, useState } from 'react';
import { View } from 'react-native';
import { MediaViewportContext, useWindowMeasure } from './media_viewport';

const NEAR = 64;

/** Tells its content whether it is on screen or nearly so, so that only such pictures are fetched. */
export function VisibleMedia({ enabled, children }: { enabled: boolean; children: (visible: boolean) => ReactNode }) {
  const viewport = useContext(MediaViewportContext);
  const { attach, soon, cancel } = useWindowMeasure();
  const [visible, setVisible] = useState(false);
  const measure = useCallback(() => {
    const area = viewport?.getState();
    if (enabled && area?.enabled) {
      soon((top, height) => setVisible(height > 0 && top < area.bottom + NEAR && top + height > area.top - NEAR));
    } else {
      cancel();
      setVisible(false);
    }
  }, [enabled, viewport, soon, cancel]);
  useEffect(() => {
    measure();
    const unsubscribe = viewport?.subscribe(measure);
    return () => {
      unsubscribe?.();
      cancel();
    };
  }, [viewport, measure, cancel]);
  return (
    <View ref={attach} collapsable={false} onLayout={measure}>
      {children(enabled && visible)}
    </View>
  );
}
