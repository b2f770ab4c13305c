/*
 * Draws one button for each place of a loaded page and checks the chosen one; the choice itself is
 * kept by the caller.
 */
import { Button } from '../../ui_kit/controls/button';
import type { Translate } from '../../ui_kit/copy/language_from_t';
import type { PlaceFacts, Places } from './place_records';

/**
 * An empty description counts as missing, like null: label "B12" with "" ends in the
 * unknown-location text.
 */
export const placeText = (t: Translate, { label, location_description }: PlaceFacts): string =>
  `${label} · ${location_description || t('kelvo.place.unknownLocation')}`;

type Props = { t: Translate; places: Places; chosen: string; disabled: boolean; onChoose: (id: string) => void };

export function PlaceChoices({ t, places, chosen, disabled, onChoose }: Props) {
  return places.items.map((place) => (
    <Button
      key={place.id}
      literal
      title={placeText(t, place)}
      checked={place.id === chosen}
      disabled={disabled}
      onPress={() => onChoose(place.id)}
    />
  ));
}
