/*
 * Chooses the sentence that describes how preparing and handing over an order stands, in the
 * reader's language. One function maps an error code and a list of blockers to the first thing a
 * seller must correct; the other sums up the states of the packages. Both return a single text
 * from the shared table, or null when there is nothing to say.
 */
import type { AppLanguage } from '../../localisation/languages';
import { copyTable } from '../ui_kit/copy/copy_table';

/**
 * Texts stand in the order English, Russian, Tajik, Spanish, Uzbek. The upper-case keys are
 * themselves codes that `fulfillmentIssue` looks for, so renaming one here breaks that match.
 */
export const fulfillmentText = copyTable({
  BATCH_OFFER_FACT_MISMATCH: [
    'The prepared batch differs from the published offer. Check the batch and save preparation again.',
    'Подготовленная партия отличается от указанной в предложении. Проверьте партию и сохраните подготовку снова.',
    'Партияи тайёршуда аз пешниҳоди нашршуда фарқ мекунад. Партияро санҷед ва омодасозиро аз нав сабт кунед.',
    'El lote preparado difiere de la oferta publicada. Revisa el lote y guarda la preparación de nuevo.',
    'Tayyorlangan partiya e’lon qilingan taklifdan farq qiladi. Partiyani tekshirib, tayyorlashni qayta saqlang.',
  ],
  EXPIRY_SAFETY_OFFER_FACT_MISMATCH: [
    'The expiry differs from the published offer. Check the date and save preparation again.',
    'Срок годности отличается от указанного в предложении. Проверьте дату и сохраните подготовку снова.',
    'Муҳлати истифода аз пешниҳоди нашршуда фарқ мекунад. Санаро санҷед ва омодасозиро аз нав сабт кунед.',
    'El vencimiento difiere de la oferta publicada. Revisa la fecha y guarda la preparación de nuevo.',
    'Yaroqlilik muddati e’lon qilingan taklifdan farq qiladi. Sanani tekshirib, tayyorlashni qayta saqlang.',
  ],
  PACKAGING_INCOMPLETE: [
    'Enter the package count and one unique label for each package.',
    'Укажите число пакетов и отдельную метку для каждого.',
    'Шумораи бастаҳо ва барои ҳар баста тамғаи алоҳида ворид кунед.',
    'Indica la cantidad de paquetes y una etiqueta única para cada uno.',
    'Paketlar sonini va har bir paket uchun alohida yorliq kiriting.',
  ],
  outsideRange: [
    'Quantity is outside the agreed range. Correct it.',
    'Количество выходит за согласованные пределы. Исправьте его.',
    'Миқдор аз ҳудуди мувофиқашуда берун аст. Онро ислоҳ кунед.',
    'La cantidad está fuera del rango acordado. Corrígela.',
    'Miqdor kelishilgan chegaradan tashqarida. Uni to‘g‘rilang.',
  ],
  prepareAll: [
    'Prepare every agreed item.',
    'Подготовьте все согласованные товары.',
    'Ҳамаи молҳои мувофиқашударо тайёр кунед.',
    'Prepara todos los productos acordados.',
    'Kelishilgan barcha tovarlarni tayyorlang.',
  ],
  orderChanged: [
    'The order changed. Review the current items.',
    'Заказ изменился. Проверьте текущие товары.',
    'Фармоиш тағйир ёфт. Молҳои ҷориро аз назар гузаронед.',
    'El pedido cambió. Revisa los productos actuales.',
    'Buyurtma o‘zgardi. Joriy tovarlarni ko‘rib chiqing.',
  ],
  transferred: [
    'Transfer confirmed.',
    'Передача подтверждена.',
    'Супоридан тасдиқ шуд.',
    'Entrega confirmada.',
    'Topshirish tasdiqlandi.',
  ],
  incomplete: [
    'The transfer is not complete.',
    'Передача не завершена.',
    'Супоридан анҷом наёфтааст.',
    'La entrega no está completa.',
    'Topshirish tugallanmagan.',
  ],
  awaitingRecipient: [
    'Waiting for the recipient to confirm.',
    'Ждём подтверждения получателя.',
    'Тасдиқи гирандаро интизорем.',
    'Esperando la confirmación del destinatario.',
    'Oluvchining tasdig‘i kutilmoqda.',
  ],
});

/**
 * The order is the priority: with several of these present, the earliest in this list wins,
 * whatever their order in `blockers`.
 */
const OFFER_FACTS = ['BATCH_OFFER_FACT_MISMATCH', 'EXPIRY_SAFETY_OFFER_FACT_MISMATCH', 'PACKAGING_INCOMPLETE'] as const;
/**
 * These are compared with `error` alone; as blockers they have no effect.
 */
const OUTSIDE_RANGE = [
  'actual_weight_outside_agreement',
  'actual_count_must_equal_agreement',
  'actual_goods_exposure_exceeds_agreement',
];
const ORDER_CHANGED = ['fulfillment_revision_conflict', 'order_revision_conflict', 'order_revision_superseded'];

/** The one sentence that tells a seller what to put right first. */
export function fulfillmentIssue(
  language: AppLanguage,
  error: string | null,
  blockers: readonly string[] = [],
): string | null {
  // The first match wins. With error `actual_weight_outside_agreement` and blocker
  // `PACKAGING_INCOMPLETE`, the packaging sentence is returned, because offer facts are sought in
  // both places before the range is looked at. A null error becomes an empty string, which is in
  // neither list.
  const key =
    OFFER_FACTS.find((code) => code === error || blockers.includes(code)) ||
    (OUTSIDE_RANGE.includes(error ?? '') && 'outsideRange') ||
    (ORDER_CHANGED.includes(error ?? '') && 'orderChanged') ||
    (blockers.includes('PREPARATION_MISSING') && 'prepareAll');
  // An unknown error with no known blocker leaves `key` false and gives null, so the caller has to
  // word that case itself.
  return key ? fulfillmentText(language, key) : null;
}

/** In their order: waiting for the seller, given, looked at by the recipient, confirmed. */
export type PickupPackageState = 'EXPECTED' | 'HANDED_OVER' | 'INSPECTED' | 'ACCEPTED';

export function pickupPackageSummary(
  language: AppLanguage,
  packages: ReadonlyArray<{ state?: string | null }>,
): string | null {
  // A package with a missing or unknown state matches nothing here but still counts in
  // `packages.length`.
  const count = (...states: PickupPackageState[]) =>
    packages.filter(({ state }) => states.some((one) => one === state)).length;
  const accepted = count('ACCEPTED');
  // One accepted package out of three gives 'incomplete', even if the other two are handed over;
  // three out of three give 'transferred'. Testing for more than zero first keeps an empty list
  // from passing as 0 of 0.
  if (accepted > 0) return fulfillmentText(language, accepted === packages.length ? 'transferred' : 'incomplete');
  // Null covers an empty list and packages that are still EXPECTED.
  return count('HANDED_OVER', 'INSPECTED') > 0 ? fulfillmentText(language, 'awaitingRecipient') : null;
}
