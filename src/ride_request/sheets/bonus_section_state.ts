import type { PassengerProfileSummary } from '../../core_api/passenger_summary';
import type { TextKey } from '../../localisation/text_keys';
import type { BonusSplitPreview } from '../records';
import { isPositiveFigure, readFigure } from './price_table';

export type BonusSectionInputs = {
  bonusPreview?: BonusSplitPreview | null;
  bonusPreviewLoading?: boolean;
  /** A text to show. */
  bonusPreviewError?: string | null;
  /** Whether it is known if this passenger may pay with Bonus. */
  bonusAuthReady?: boolean;
  bonusAuthenticated?: boolean;
  bonusSplitSelected?: boolean;
  passengerSummary?: PassengerProfileSummary | null;
  onToggleBonusSplit?: () => void;
  /** Given only while the passenger has to decide it. */
  onContinueWithoutBonus?: () => void;
  onRefreshBonusPreview?: () => void;
};

const RATING_BLOCKED = 'passenger_rating_below_bonus_payment_threshold';
const MINIMUM_FORBIDDEN = 'minimum_fare_bonus_forbidden';

/** The first reason present decides. */
const reasonMessages = [
  [RATING_BLOCKED, 'home.bonusRatingBlocked'],
  ['active_bonus_authorization_exists', 'home.bonusActiveHeld'],
  [MINIMUM_FORBIDDEN, 'home.bonusMinimumForbidden'],
  ['no_bonus_account', 'home.bonusInsufficient'],
  ['insufficient_bonus', 'home.bonusInsufficient'],
] as const;

const reasonsOf = (preview: BonusSplitPreview | null | undefined): string[] =>
  Array.isArray(preview?.unavailable_reasons)
    ? preview.unavailable_reasons.map((reason: unknown) => String(reason ?? ''))
    : [];

export function bonusUnavailableAlertMessage(preview: BonusSplitPreview | null | undefined): TextKey {
  const reasons = reasonsOf(preview);
  return reasonMessages.find(([reason]) => reasons.includes(reason))?.[1] ?? 'home.bonusUnavailableMessage';
}

/** What the Bonus section shows, from what the home screen knows. */
export function bonusSectionState(inputs: BonusSectionInputs) {
  const { bonusPreview: preview, bonusPreviewError: error } = inputs;
  const loading = inputs.bonusPreviewLoading ?? false;
  const selected = inputs.bonusSplitSelected ?? false;
  const ready = inputs.bonusAuthReady !== false;
  const authenticated = inputs.bonusAuthenticated !== false;
  const reasons = reasonsOf(preview);
  const minimumForbidden = reasons.includes(MINIMUM_FORBIDDEN);
  const ratingBlocked = reasons.includes(RATING_BLOCKED);
  const usable = preview?.can_use_bonus === true && !minimumForbidden;
  const hasSplit =
    usable || isPositiveFigure(preview?.driver_bonus_credit) || isPositiveFigure(preview?.passenger_bonus_debit);
  const hasBalance = isPositiveFigure(preview?.passenger_bonus_balance);
  const offersToContinue =
    preview?.can_use_bonus === false && !loading && !error && inputs.onContinueWithoutBonus !== undefined;
  return {
    ready,
    authenticated,
    loading,
    selected,
    usable,
    minimumForbidden,
    ratingBlocked,
    hasBalance,
    offersToContinue,
    showsError: ready && authenticated && !!error,
    /** A choice made before the failure would otherwise hold the request up. */
    offersToDropBonus: selected && inputs.onContinueWithoutBonus !== undefined,
    showsChecking: ready && authenticated && !error && loading && !preview,
    showsCard:
      authenticated && !error && (offersToContinue || hasSplit || ((ratingBlocked || minimumForbidden) && hasBalance)),
    showsSplit: selected && preview?.cash_card_portion !== undefined && authenticated && !minimumForbidden && hasSplit,
  };
}

/** To the nearest whole number, a half going up also where the float falls just short of it (0.145 × 100). */
const rounded = (value: number) => Math.round(Number(value.toPrecision(12)));

export function bonusPercentText(fraction: unknown): string {
  const value = readFigure(fraction);
  return Number.isFinite(value) ? `${rounded(value * 100)}%` : '-';
}

/** With one decimal, or null for a passenger nobody has rated. */
export function bonusRatingText({ bonusPreview, passengerSummary }: BonusSectionInputs): string | null {
  const rating = bonusPreview ? bonusPreview.passenger_rating : passengerSummary?.rating_avg;
  return isPositiveFigure(rating) ? (rounded(readFigure(rating) * 10) / 10).toFixed(1) : null;
}
