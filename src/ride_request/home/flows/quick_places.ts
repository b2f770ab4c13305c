/*
 * Lets the passenger pick a saved place as destination or stop, and save, re-address or rename
 * such places. Each flow first reads the phone's store and then looks at the home again, since the
 * screen may have stopped or changed meanwhile. Changes go through one write, which also refreshes
 * the labels on view from the list the store hands back.
 */
import type { TextKey } from '../../../localisation/text_keys';
import { showAlert } from '../../../platform/dialogs';
import { haptics } from '../../../platform/haptics';
import type { QuickActionKey } from '../../overlays/quick_action_entries';
import { getSavedPlaces, upsertSavedPlace } from '../../places/saved_places';
import type { SavedPlace } from '../../records';
import type { Home } from '../home';
import { whenever } from '../home';
import type { ChosenPlace } from '../rules/points';
import {
  findQuickPlace,
  findShortcutPlace,
  isAirportOfAnotherTown,
  type QuickPlaceSlot,
  quickPlaceDefaultLabel,
  quickPlaceDisplayLabel,
  quickPlaceLabelsOf,
  quickPlaceSlots,
} from '../rules/quick_places';
import { isDestinationChosen, searchPanelVisible } from '../selectors';
import { destinationAddress, translateWithParams, translator } from '../texts';
import { chooseDestination } from './destination';
import { notify, showHint } from './notices';
import { chooseStop, finishStopSelection } from './stop';

/**
 * Both modes store the place in the same way; the mode changes the wording alone.
 */
const promptKeys = {
  save: {
    title: 'savedPlaces.saveTitle',
    text: 'savedPlaces.saveCurrentDropoffTo',
    action: 'savedPlaces.saveAction',
    done: 'savedPlaces.addressSaved',
  },
  update: {
    title: 'savedPlaces.updateTitle',
    text: 'savedPlaces.replaceWithCurrentDropoff',
    action: 'savedPlaces.updateAction',
    done: 'savedPlaces.addressUpdated',
  },
} as const;

const defaultLabel = (home: Home, slot: QuickPlaceSlot) => quickPlaceDefaultLabel(slot, translator(home.get()));
/**
 * Until labels have been loaded, or where a slot has none, the translated default stands in.
 */
const shownLabel = (home: Home, slot: QuickPlaceSlot) => home.get().quickPlaceLabels[slot] ?? defaultLabel(home, slot);

function showLabels(home: Home, places: readonly SavedPlace[]): void {
  home.set({ quickPlaceLabels: quickPlaceLabelsOf(places, translator(home.get())) });
}

/** False when the phone's store refused; nothing then claims that it was saved. */
async function write(home: Home, place: Omit<SavedPlace, 'updatedAt'>): Promise<boolean> {
  // A write that succeeds after the home has stopped gives false too: the place is stored, but
  // callers then show no hint and touch no state.
  const places = await upsertSavedPlace(place).catch(() => null);
  if (!places || !home.work.isRunning) return false;
  showLabels(home, places);
  return true;
}

/**
 * Null means that there is nothing to go to, and leaves it to the caller whether to tell the
 * passenger or offer to save.
 */
function placeOf(home: Home, places: readonly SavedPlace[], key: QuickActionKey): ChosenPlace | null {
  const { airportDefaultDropoff: airport, confirmedPickup, pickup } = home.get();
  const t = translator(home.get());
  const found = findShortcutPlace(places, key);
  // Judged from the confirmed pickup if there is one, else from the pin. Without a default airport
  // the saved one is kept, wherever it lies.
  const isOfAnotherTown =
    key === 'airport' && found && airport && isAirportOfAnotherTown(found, airport, confirmedPickup ?? pickup);
  // Dropping the saved airport lets the default one take its place below, with its own name as the
  // address and without the saved label.
  const saved = isOfAnotherTown ? undefined : found;
  if (key === 'recent') return saved ? { ...saved, label: saved.label || t('savedPlaces.recentDestination') } : null;
  const label = quickPlaceDisplayLabel(key, saved?.label, t);
  if (saved) return { ...saved, label };
  return key === 'airport' && airport ? { ...airport, label, address: airport.name } : null;
}

export async function chooseQuickPlace(home: Home, key: QuickActionKey): Promise<void> {
  const place = placeOf(home, await getSavedPlaces(), key);
  // The passenger may have closed the search panel during the read; a late choice must not change
  // the trip then.
  if (!home.work.isRunning || !searchPanelVisible(home.get())) return;
  const isStop = home.get().adjustMode === 'stop';
  if (!place) {
    // A recent place can't be saved by hand, and a stop or an airport gets a notice; what is left
    // gets the offer to save the current destination.
    if (key === 'recent') notify(home, 'savedPlaces.noRecentDestination');
    else if (isStop || key === 'airport') notify(home, 'savedPlaces.notSetYet', { label: shownLabel(home, key) });
    else await promptSaveQuickPlace(home, key, 'save');
    return;
  }
  haptics.selection();
  if (isStop) {
    // Either choice can be turned down, and then neither the stop is finished nor a shortcut
    // marked as active.
    if (chooseStop(home, place)) finishStopSelection(home, `quick_stop_${key}`);
  } else if (chooseDestination(home, place)) {
    home.set({ activeKey: key });
    showHint(home, 'savedPlaces.selectedUpdateHint');
  }
}

export async function promptSaveQuickPlace(home: Home, slot: QuickPlaceSlot, mode: 'save' | 'update'): Promise<void> {
  // The stored name is fetched for an update too, so that a new address doesn't undo an earlier
  // rename.
  const stored = findQuickPlace(await getSavedPlaces(), slot)?.label;
  if (!home.work.isRunning) return;
  // The alert's save uses this snapshot: what is stored is the destination the passenger was asked
  // about, even if the trip changes while the alert is open.
  const s = home.get();
  const label = quickPlaceDisplayLabel(slot, stored, translator(s));
  if (!s.confirmedPickup) return showHint(home, 'home.confirmPickupBeforeStop');
  if (!isDestinationChosen(s)) return showHint(home, 'savedPlaces.chooseDestinationFirstToSave', { label });

  const keys = promptKeys[mode];
  const text = (key: TextKey) => translateWithParams(s, key, { label });
  const { id, kind } = quickPlaceSlots[slot];
  async function save(): Promise<void> {
    // A place stored as "Gym" stays "Gym" with the new address; an empty or absent name falls back
    // to the display label. The address stands after the spread so that it wins over one carried
    // by the destination.
    const place = { id, kind, label: stored || label, ...s.destination, address: destinationAddress(s) };
    if (!(await write(home, place))) return;
    haptics.selection();
    showHint(home, keys.done, { label });
  }
  showHint(home, 'savedPlaces.saveCurrentDropoffQuestion', { action: text(keys.action), label });
  showAlert(text(keys.title), text(keys.text), [
    { text: text('savedPlaces.cancel'), style: 'cancel' },
    { text: text(keys.action), onPress: () => void save() },
  ]);
}

export function promptQuickPlaceEdit(home: Home, slot: QuickPlaceSlot): void {
  const t = translator(home.get());
  showAlert(shownLabel(home, slot), t('savedPlaces.changeQuestion'), [
    { text: t('savedPlaces.cancel'), style: 'cancel' },
    { text: t('savedPlaces.renameAction'), onPress: () => void openQuickPlaceRename(home, slot) },
    { text: t('savedPlaces.updateAddressAction'), onPress: () => void promptSaveQuickPlace(home, slot, 'update') },
  ]);
}

/**
 * Undefined covers both a stopped home and an empty slot; the latter also closes a rename in
 * progress and says why.
 */
async function findPlaceToRename(home: Home, slot: QuickPlaceSlot): Promise<SavedPlace | undefined> {
  const place = findQuickPlace(await getSavedPlaces(), slot);
  if (!home.work.isRunning) return undefined;
  if (!place) {
    home.set({ renameTarget: null });
    showHint(home, 'savedPlaces.saveBeforeRenaming', { label: defaultLabel(home, slot) });
  }
  return place;
}

export async function openQuickPlaceRename(home: Home, slot: QuickPlaceSlot): Promise<void> {
  const place = await findPlaceToRename(home, slot);
  if (place) home.set({ renameTarget: slot, renameText: place.label.trim() || defaultLabel(home, slot) });
}

export async function saveQuickPlaceRename(home: Home): Promise<void> {
  // Slot and text are taken before the store is read, so typing during the wait doesn't alter what
  // is saved.
  const { renameTarget: slot, renameText } = home.get();
  if (!slot) return;
  // A name of blanks alone counts as none: "  " is stored as the default label.
  const label = renameText.trim() || defaultLabel(home, slot);
  const place = await findPlaceToRename(home, slot);
  // When the write fails, the rename stays open with its text, and the passenger can try again.
  if (!place || !(await write(home, { ...place, label }))) return;
  home.set({ renameTarget: null, renameText: '' });
  showHint(home, 'savedPlaces.renamed', { label });
}

async function loadQuickPlaceLabels(home: Home, isCurrent: () => boolean): Promise<void> {
  const places = await getSavedPlaces();
  if (isCurrent()) showLabels(home, places);
}

/**
 * Default labels are translated, so a change of language needs them built anew.
 */
export const quickPlaceReactions = [whenever((s) => [s.language, s.focusCount], loadQuickPlaceLabels)];
