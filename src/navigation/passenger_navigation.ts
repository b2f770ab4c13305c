import { createNavigationContainerRef } from '@react-navigation/native';
import type { PassengerRoutes } from './routes';

/** The one handle of the navigation container. It isn't ready before the first screen is drawn: ask it first. */
export const passengerNavigationRef = createNavigationContainerRef<PassengerRoutes>();
