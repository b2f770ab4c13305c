/*
 * Works out the two lines of text that a saved place gets in a list. The title depends on the kind
 * first and on the label only for other kinds. The subtitle is chosen after the title and compared
 * with it, so that the row doesn't say the same thing twice.
 */
import type { TranslateText } from '../localisation/text_keys';
import { isPlaceholderName } from '../ride_request/places/placeholder_name';
import type { SavedPlace } from '../ride_request/records';

type Place = Pick<SavedPlace, 'kind' | 'label' | 'address'>;

/**
 * Compared with the trimmed, lowercased label, so entries must be lowercase here. The empty string
 * makes a blank label count as a placeholder.
 */
const ENGLISH_PLACEHOLDERS = ['', 'choose destination', 'pinned drop-off', 'destination'];

/** Whether a label only stood in for a destination that had no name. */
const isPlaceholderDestinationLabel = (label: string, t: TranslateText): boolean =>
  ENGLISH_PLACEHOLDERS.includes(label.trim().toLowerCase()) || isPlaceholderName(label, t);

export function labelFor({ kind, label }: Place, t: TranslateText): string {
  if (kind === 'home') return t('savedPlaces.home');
  if (kind === 'work') return t('savedPlaces.work');
  return isPlaceholderDestinationLabel(label, t) ? t('savedPlaces.recentDestination') : label.trim();
}

export function subtitleFor(place: Place, t: TranslateText): string {
  const title = labelFor(place, t);
  const address = place.address?.trim();
  const label = place.label.trim();
  // For a recent place with label and address both 'Main St 5', the title already says so: this
  // test and the next fail, and the general text is used.
  if (address && address !== title) return address;
  if (label !== title && !isPlaceholderDestinationLabel(label, t)) return label;
  if (place.kind === 'home') return t('savedPlaces.savedHomeAddress');
  return t(place.kind === 'work' ? 'savedPlaces.savedWorkAddress' : 'savedPlaces.savedDestination');
}
