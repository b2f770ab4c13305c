import { readdirSync } from 'node:fs';
import { format } from 'node:util';
import { act, screen, waitFor } from '@testing-library/react-native';
import type { World } from '../../../local_service/world';
import { WorkspaceFrame } from '../../marketplace/workspace/engine/workspace_frame';
import { passengerNavigationRef } from '../../navigation/passenger_navigation';
import { everyRoute, WELL_READ } from '../every_place';
import { nativeViewFaults } from './native_views';

const consoleErrors: string[] = [];
jest.spyOn(console, 'error').mockImplementation((...line) => {
  // A real service answers when it likes, also between two of the test's `act`s.
  if (!String(line[0]).includes('not wrapped in act')) consoleErrors.push(format(...line));
});

/** Compiling a screen holds this process for longer than the app waits for a request. */
export function compileScreens(): void {
  for (const name of readdirSync(`${__dirname}/../../app/screens`)) require(`../../app/screens/${name}`);
  for (const late of ['app/owners/background_owners', 'map_packs/start_map_packs']) require(`../../${late}`);
  for (const component of ['Animated', 'FlatList', 'Image', 'Modal', 'Pressable', 'ScrollView', 'TextInput']) {
    void require('react-native')[component];
  }
}

/** Looks at every state of the screen until it has stopped asking the service. */
export async function expectSound(world: World, place: string): Promise<void> {
  for (let quiet = 0, round = 0; quiet < 3 && round < 40; round += 1) {
    const last = world.requests.at(-1);
    await act(() => new Promise((waited) => setTimeout(waited, 30)));
    expect([place, ...nativeViewFaults(), ...consoleErrors.splice(0)]).toEqual([place]);
    quiet = world.requests.at(-1) === last ? quiet + 1 : 0;
  }
}

export async function expectEveryRouteSound(world: World, phone: string): Promise<void> {
  for (const route of everyRoute(world, phone)) {
    act(() => passengerNavigationRef.reset({ index: 0, routes: [route] }));
    await expectSound(world, route.name);
  }
}

/** The store of the buyer's or the seller's workspace that is on screen. */
export const shownWorkspace = () => screen.UNSAFE_getByType(WorkspaceFrame).props.workspace;

export async function expectTabsSound(world: World, tabs: { tab: string }[]): Promise<void> {
  for (const place of tabs) {
    act(() => shownWorkspace().set(place));
    await waitFor(() => expect(shownWorkspace().get()).toMatchObject({ tab: place.tab, ...WELL_READ }));
    await expectSound(world, place.tab);
  }
}
