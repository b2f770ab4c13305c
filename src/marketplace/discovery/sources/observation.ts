/*
 * Describes the shape of something seen on sale at a market and turns its coded parts into words.
 * `observationSchema` widens the shared source item, and the type is inferred from it, so the
 * check and the type can't drift apart. `DETAILS` is the one table behind the titles, the options,
 * the check of a choice and its label, so a choice added there reaches all of them. Its keys are
 * also field names of the schema, which lets a card use one key for the value and its title.
 */
import { z } from 'zod';
import type { AppLanguage } from '../../../localisation/languages';
import type { LanguageTuple } from '../../texts/language_tuple';
import { textIn } from '../../texts/language_tuple';
import { shoppingUnit } from '../../ui_kit/format/amounts';
import { manyOf, maybeFigure, maybeFlag, maybeText } from '../../ui_kit/format/wire_values';
import { foodText } from '../shopping/food_text';
import { sourceItemSchema } from './public_offer';

/**
 * `nullish` takes null as well as a missing key, so readers of the nested parts need `?.`.
 * `looseObject` keeps keys that are not named here, while plain `object` drops them from the
 * quantity and the tiers.
 */
export const observationSchema = sourceItemSchema.extend({
  observer_id: maybeText,
  observer_name: maybeText,
  observed_price: maybeText,
  unit_definition: maybeText,
  quantity_observation: z
    .object({ kind: maybeText, minimum: maybeFigure, maximum: maybeFigure, unit: maybeText })
    .nullish(),
  packaging_observation: maybeText,
  condition_observation: maybeText,
  observed_at: maybeText,
  expires_at: maybeText,
  source_place_label: maybeText,
  location_hint: z.looseObject({ sector: maybeText, row: maybeText }).nullish(),
  source_session_until: maybeText,
  wholesale: z
    .looseObject({
      minimum_quantity: maybeFigure,
      step: maybeFigure,
      tiers: manyOf(z.object({ minimum_quantity: maybeFigure, unit_price: maybeText })),
    })
    .nullish(),
  safety: z.looseObject({ label_reference: maybeText, temperature_c: maybeFigure }).nullish(),
  usable_source: maybeFlag,
});
export type MarketObservation = z.infer<typeof observationSchema>;

/**
 * An approximate amount uses only the minimum: 5 gives the word for "about", then 5 and the unit.
 * A range from 5 to 8 gives '5–8' and the unit. Little remaining has words without a number, and a
 * missing observation or another kind counts as unknown.
 */
export function observedQuantity({ quantity_observation: seen }: MarketObservation, language: AppLanguage): string {
  const unit = shoppingUnit(seen?.unit, language);
  if (seen?.kind === 'APPROXIMATE') return `${foodText(language, 'approx')} ${seen.minimum} ${unit}`;
  if (seen?.kind === 'RANGE') return `${seen.minimum}–${seen.maximum} ${unit}`;
  return foodText(language, seen?.kind === 'LOW_REMAINING' ? 'low' : 'unknown');
}

/**
 * Ends in "until" because the date stands beside it as the value.
 */
export const sourceSessionTitle = (language: AppLanguage): string =>
  textIn(
    [
      'Temporary point until',
      'Временная точка до',
      'Нуқтаи муваққатӣ то',
      'Punto temporal hasta',
      'Vaqtinchalik nuqta muddati',
    ],
    language,
  );

/**
 * Shared by the UNKNOWN choice of both details, so they keep the same wording.
 */
const NOT_ASSESSED = [
  'Could not assess',
  'Не удалось оценить',
  'Арзёбӣ карда нашуд',
  'No se pudo evaluar',
  'Baholab bo‘lmadi',
] as const;

/** The version of the choices, for whoever sends an observation. @public */
export const observationInputContract = 'CHOICES_V1';

/**
 * The details are listed on screen in this order. `DetailKey` comes from these literals, and the
 * `Record` below then requires an entry in the table for each.
 */
export const observationDetailKeys = ['packaging_observation', 'condition_observation'] as const;
type DetailKey = (typeof observationDetailKeys)[number];

/**
 * The keys of the choices are the values that an observation carries; the tuples are only what is
 * shown. Renaming a key would leave observations with the old value without a label.
 */
const DETAILS: Record<DetailKey, { title: LanguageTuple; choices: Record<string, LanguageTuple> }> = {
  packaging_observation: {
    title: ['Packaging', 'Упаковка', 'Бастабандӣ', 'Empaque', 'Qadoq'],
    choices: {
      UNPACKED: ['Unpacked', 'Без упаковки', 'Бе бастабандӣ', 'Sin empaque', 'Qadoqsiz'],
      BAG: ['Bag', 'Пакет', 'Халта', 'Bolsa', 'Paket'],
      BOX: ['Box', 'Коробка', 'Қуттӣ', 'Caja', 'Quti'],
      CONTAINER: ['Container', 'Контейнер', 'Зарф', 'Recipiente', 'Idish'],
      NET: ['Net bag', 'Сетка', 'Тӯрхалта', 'Malla', 'To‘r xalta'],
      OTHER: ['Other packaging', 'Другая упаковка', 'Бастабандии дигар', 'Otro empaque', 'Boshqa qadoq'],
      UNKNOWN: NOT_ASSESSED,
    },
  },
  condition_observation: {
    title: ['Product condition', 'Состояние товара', 'Ҳолати мол', 'Estado del producto', 'Tovar holati'],
    choices: {
      NO_VISIBLE_DAMAGE: [
        'No visible damage',
        'Без видимых повреждений',
        'Бе осеби намоён',
        'Sin daños visibles',
        'Ko‘rinadigan shikast yo‘q',
      ],
      VISIBLE_DAMAGE: [
        'Visible damage',
        'Есть повреждения',
        'Осеби намоён дорад',
        'Con daños visibles',
        'Ko‘rinadigan shikast bor',
      ],
      UNKNOWN: NOT_ASSESSED,
    },
  },
};

export const observationDetailTitle = (language: AppLanguage, field: DetailKey): string =>
  textIn(DETAILS[field].title, language);

export const observationChoicePlaceholder = (language: AppLanguage): string =>
  textIn(['Choose', 'Выберите', 'Интихоб кунед', 'Elige', 'Tanlang'], language);

/**
 * The options keep the order of the table, so UNKNOWN comes last in both. In English BAG gives `{
 * value: 'BAG', label: 'Bag' }`.
 */
export const observationDetailOptions = (language: AppLanguage, field: DetailKey) =>
  Object.entries(DETAILS[field].choices).map(([value, labels]) => ({ value, label: textIn(labels, language) }));

/** For the form on which a market shopper describes a find. @public */
export const observationDetailChosen = (field: DetailKey, value: unknown): boolean =>
  typeof value === 'string' && Object.hasOwn(DETAILS[field].choices, value);

/**
 * A value that the table doesn't know comes back as it is: 'CRATE' stays 'CRATE' instead of
 * vanishing. An empty string stays empty too, and `ObservationFacts` relies on that to leave out
 * its row.
 */
export const observationDetailValue = (language: AppLanguage, field: DetailKey, value: string): string =>
  observationDetailOptions(language, field).find((choice) => choice.value === value)?.label ?? value;
