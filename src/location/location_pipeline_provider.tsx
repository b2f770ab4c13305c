/*
 * Runs the store's raw fixes through one filter and writes the filtered position back into the
 * same store. The listener is in place and raw publishing is off before the store starts, so the
 * first fix already goes through the filter.
 */
import { type ReactNode, useEffect } from 'react';
import { createLocationPipeline } from './location_filter';
import { useLocationPipelineStore } from './location_store';

const { getState, setState, subscribe } = useLocationPipelineStore;

/** Keeps the location store running and publishes the filtered position in it. Mounted once. */
export function LocationPipelineProvider({ children }: { children: ReactNode }) {
  useEffect(() => {
    const unsubscribe = publishFilteredFixes();
    setState({ publishRawLocation: false });
    getState()
      .start()
      .catch(() => undefined);
    return () => {
      unsubscribe();
      getState().stop();
    };
  }, []);
  return children;
}

function publishFilteredFixes(): () => void {
  const pipeline = createLocationPipeline({ mode: 'PROD' });
  return subscribe(({ rawLocation, rawUpdatedAtMs, location, updatedAtMs, mocked }, previous) => {
    if (!rawLocation || rawUpdatedAtMs === null) return;
    // The writes below call this listener again at once; the raw pair is unchanged then, which
    // ends the loop.
    if (rawLocation === previous.rawLocation && rawUpdatedAtMs === previous.rawUpdatedAtMs) return;
    const stable = pipeline.push({ coords: rawLocation, timestamp: rawUpdatedAtMs });
    if (!stable) return;
    const { lat: latitude, lon: longitude, accuracy, timestamp } = stable;
    // A held position keeps its exact coordinates, so plain comparison tells a move from a
    // standstill. After a dropped fix the time is the old one too, and nothing is written.
    if (location?.latitude !== latitude || location.longitude !== longitude) {
      const fix = { ...rawLocation, latitude, longitude, accuracy, mocked: mocked === true };
      setState({ location: fix, updatedAtMs: timestamp });
    } else if (updatedAtMs !== timestamp) {
      // Screens that read the position aren't drawn again while the phone stands still.
      setState({ updatedAtMs: timestamp });
    }
  });
}
