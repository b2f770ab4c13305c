/*
 * Draws a card with the terms of a purchase: goods budget, wishes, delivery window and the notes
 * that limit them. The same card serves for asking and for telling: with `onConsent` it ends in a
 * toggle, without it there is nothing to press. The parent holds the consent and gets each change
 * back.
 */
import type { AppLanguage } from '../../../localisation/languages';
import { Card } from '../../ui_kit/controls/card';
import { Notice } from '../../ui_kit/controls/notice';
import { Toggle } from '../../ui_kit/controls/toggle';
import { Value } from '../../ui_kit/controls/value';
import { businessDate } from '../../ui_kit/format/business_dates';
import { amount } from '../../ui_kit/format/reads';
import type { ProcurementProjection, ProcurementTerms } from '../basket/basket_records';
import { procurementCopy } from './list_copy';

type Props = {
  projection?: ProcurementProjection | null;
  accepted?: ProcurementTerms | null;
  language: AppLanguage;
  /** Of the venues that the goods come from. */
  timeZone: string | null;
  consent?: boolean;
  /** Without it the card only tells what was agreed. */
  onConsent?: (on: boolean) => void;
  disabled?: boolean;
};

export function ProcurementAgreement({
  projection,
  accepted,
  language,
  timeZone,
  consent,
  onConsent,
  disabled,
}: Props) {
  // Accepted terms win over the projected ones, so an agreed card keeps showing what was agreed
  // even when a newer projection is passed along.
  const terms = accepted ?? projection?.terms;
  if (!terms) return null;
  const { quality, packaging, delivery_from, delivery_until } = terms.preferences ?? {};
  // Blockers are read from the projection even if accepted terms are shown. One is enough to add
  // the refresh notice and to lock the toggle.
  const isBlocked = Boolean(projection?.blockers.length);
  // Both ends are written in the venues' time zone. The row itself depends on the start and is
  // left out for a buyer's pickup.
  const times = [delivery_from, delivery_until].map((time) => businessDate(time, language, timeZone));
  return (
    <Card title={procurementCopy(language, 'preferences')}>
      <Value title={procurementCopy(language, 'budget')} value={amount(terms.goods_budget, terms.currency)} />
      {quality ? <Value title={procurementCopy(language, 'quality')} value={quality} literal /> : null}
      {packaging ? <Value title={procurementCopy(language, 'packaging')} value={packaging} literal /> : null}
      {delivery_from && terms.receipt_method !== 'BUYER_PICKUP' ? (
        <>
          <Value title={procurementCopy(language, 'window')} value={times.join(' — ')} />
          <Notice text={procurementCopy(language, 'windowNote')} />
        </>
      ) : null}
      {(['servicesApart', 'ownName', 'substitutions', 'payerApproval'] as const).map((note) => (
        <Notice key={note} text={procurementCopy(language, note)} />
      ))}
      {isBlocked && <Notice text={procurementCopy(language, 'refresh')} />}
      {onConsent && (
        <Toggle
          title={procurementCopy(language, 'accept')}
          value={consent}
          onChange={onConsent}
          disabled={disabled || isBlocked}
        />
      )}
    </Card>
  );
}
