import type { AppLanguage } from '../../../localisation/languages';
import { fieldsOf, listOf } from '../../../toolkit/lenient_values';
import { copyTable } from '../copy/copy_table';
import { discoveryText } from '../copy/discovery_text';
import { catalogueText, type Translate } from '../copy/language_from_t';
import { blockerCode } from '../format/wire_values';
import { recoveryMessage, recoveryText } from './recovery_copy';

export const PHOTO_ALREADY_USED = 'CURRENT_CAMERA_PHOTO_ALREADY_USED_TAKE_NEW_PHOTO';

const paymentText = copyTable({
  transfer: [
    'Direct payment to this seller is not configured here. Check which payment method is available.',
    'Прямая оплата этому продавцу здесь не настроена. Проверьте, какой способ оплаты доступен.',
    'Пардохти мустақим ба ин фурӯшанда дар ин ҷо танзим нашудааст. Санҷед, ки кадом тарзи пардохт дастрас аст.',
    'El pago directo a este vendedor no está configurado aquí. Revisa qué método de pago está disponible.',
    'Bu yerda ushbu sotuvchiga to‘g‘ridan-to‘g‘ri to‘lov sozlanmagan. Qaysi to‘lov usuli mavjudligini tekshiring.',
  ],
  recipient: [
    'The seller has no confirmed receiving details for this payment method. Check the payment arrangements.',
    'У продавца нет подтверждённых реквизитов для этого способа оплаты. Проверьте условия оплаты.',
    'Фурӯшанда барои ин тарзи пардохт реквизити тасдиқшуда надорад. Шартҳои пардохтро санҷед.',
    'El vendedor no tiene datos de cobro confirmados para este método de pago. Revisa las condiciones de pago.',
    'Sotuvchida bu to‘lov usuli uchun tasdiqlangan rekvizitlar yo‘q. To‘lov shartlarini tekshiring.',
  ],
  cash: [
    'Cash payment through the courier is not confirmed for this location. Check the payment arrangements.',
    'Оплата наличными через курьера для этого места не подтверждена. Проверьте условия оплаты.',
    'Пардохти нақдӣ тавассути курйер барои ин ҷой тасдиқ нашудааст. Шартҳои пардохтро санҷед.',
    'El pago en efectivo a través del repartidor no está confirmado para este lugar. Revisa las condiciones de pago.',
    'Bu joy uchun kuryer orqali naqd to‘lov tasdiqlanmagan. To‘lov shartlarini tekshiring.',
  ],
});

const paymentCodes = new Map<unknown, Parameters<typeof paymentText>[1]>([
  ['DIRECT_TRANSFER_POLICY_NOT_CONFIGURED', 'transfer'],
  ['CURRENT_SELLER_PAYMENT_RECIPIENT_REQUIRED', 'recipient'],
  ['MODE_B_EXACT_SELLER_CASH_CAPABILITY_REQUIRED', 'cash'],
  ['MODE_B_VENUE_PAYMENT_POLICY_REQUIRED', 'cash'],
]);

export const isPaymentConfigurationCode = (value: unknown): boolean => paymentCodes.has(value);

/** A code may carry a detail behind a colon. */
export const bareCode = (code: string): string => code.split(':')[0] ?? '';

export const blockerText = (t: Translate | undefined, code: string) => catalogueText(t, `kelvo.blocker.${code}`);

/** The codes of a blocker and of those inside it, depth first. */
export function codesOf(value: unknown): string[] {
  if (typeof value === 'string') return [bareCode(value)];
  const { code, detail } = fieldsOf(value);
  return [...(code ? [String(code)] : []), ...listOf(fieldsOf(detail).blockers).flatMap(codesOf)];
}

/** Why a purchase or a payment can't go ahead. `values` are codes and blocker records. */
export function eligibilityMessages(
  values: readonly unknown[] | null | undefined,
  language: AppLanguage,
  audience: string,
  t?: Translate,
): string[] {
  const codes = listOf(values).flatMap(codesOf);
  const telling = codes.filter((code) => code !== 'OFFER_NOT_ELIGIBLE');
  const texts = (telling.length > 0 ? telling : codes).map((code) => {
    const payment = paymentCodes.get(code);
    if (payment) return paymentText(language, payment);
    if (code === PHOTO_ALREADY_USED) return discoveryText(language, 'photoReuse');
    if (code.includes('PHONE_REQUIRED'))
      return recoveryText(language, audience === 'SELLER' ? 'verifyPhone' : 'sellerClosed');
    if (code === 'PRODUCT_EXPIRED') return recoveryText(language, 'expired');
    if (code === 'INVENTORY_SOLD_OUT') return recoveryText(language, 'soldOut');
    return blockerText(t, code) ?? recoveryMessage('business', language);
  });
  return [...new Set(texts)];
}

const ELIGIBILITY_CODE = /PHONE_REQUIRED|OFFER_NOT_ELIGIBLE|PRODUCT_EXPIRED|INVENTORY_SOLD_OUT/;

/** `explained` asks for the eligibility texts whatever the codes are. */
export function blockerMessages(
  values: readonly unknown[],
  { language, audience, t, explained }: { language: AppLanguage; audience: string; t: Translate; explained: boolean },
): string[] {
  const codes = values.map(blockerCode);
  return explained || codes.some((code) => isPaymentConfigurationCode(code) || ELIGIBILITY_CODE.test(code))
    ? eligibilityMessages(values, language, audience, t)
    : codes.map((code) => blockerText(t, bareCode(code)) ?? t('kelvo.blockerReview'));
}

/** A generic text shows only when there is nothing better to say, and then only one. */
export function tellingTexts(texts: readonly string[], generic: readonly string[]): string[] {
  const distinct = [...new Set(texts.filter(Boolean))];
  const telling = distinct.filter((text) => !generic.includes(text));
  return telling.length > 0 ? telling : distinct.slice(0, 1);
}

export const genericBlockerTexts = (language: AppLanguage, t: Translate): string[] => [
  t('kelvo.blockerReview'),
  recoveryMessage('business', language),
];
