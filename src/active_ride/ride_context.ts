/*
 * Hands the ride's store down the component tree, so that components can take the whole ride or
 * just a selected value.
 */
import { createContext } from 'react';
import { useScreen, useScreenValue } from '../toolkit/screen/screen_context';
import type { ActiveRide } from './active_ride';
import type { RideState } from './ride_state';

export const CurrentRide = createContext<ActiveRide | null>(null);

export const useActiveRide = (): ActiveRide => useScreen(CurrentRide);

export const useRideValue = <T>(select: (state: RideState) => T): T => useScreenValue(useActiveRide(), select);
