/*
 * Turns the wallet's history entries into the rows that a list shows. Entries are grouped by ride,
 * each group is reduced to one row, and the rows are sorted by date. Two orders do the work: the
 * most final entry of a group tells the outcome, while the newest one gives the date. An entry
 * without a ride makes a row by itself.
 */
import type { TranslateText } from '../../localisation/text_keys';
import { trimmed } from '../../toolkit/lenient_values';
import type { BonusHistoryEntry } from './bonus_records';
import { translateBonusStatus, withBlanks } from './bonus_texts';

/**
 * The id is the key of the group, such as "ride:r" or "item:1", and not the id of a history entry.
 */
export type BonusHistoryRow = Pick<BonusHistoryEntry, 'amount' | 'ride_id' | 'created_at' | 'ledger_journal_id'> & {
  id: string;
  title: string;
  status: string;
  /** How many entries the row stands for. */
  count: number;
};

/** From the least final state of a ride's Bonus to the most. */
const RANKED = [/held|hold/, /failed|expired|cancelled/, /released/, /captured/];

/**
 * The highest matching pattern wins and no match gives 1. "hold_released" matches the first
 * pattern (2) and the third (4), so it ranks 4, above a plain "held".
 */
function historyRank({ status, operation_type }: BonusHistoryEntry): number {
  const word = (status || operation_type || '').toLowerCase();
  return Math.max(1, ...RANKED.map((pattern, index) => (pattern.test(word) ? index + 2 : 1)));
}

const historyStatus = ({ status, operation_type }: BonusHistoryEntry): string =>
  withBlanks(status || operation_type || 'posted');

/**
 * Underscores have to go first: they count as word characters, so the pattern wouldn't find
 * "received" in "bonus_received". The replacement is a function so that a dollar sign in a
 * translation is taken literally.
 */
const historyLabel = ({ display_label, operation_type }: BonusHistoryEntry, t: TranslateText): string =>
  withBlanks(display_label || operation_type || t('bonus.activity')).replace(/\breceived\b/gi, () =>
    t('bonus.status.received'),
  );

type Dated = Pick<BonusHistoryEntry, 'created_at'>;

/**
 * Dates are compared as text, which follows time as long as they share one format. A missing date
 * sorts last.
 */
const newestFirst = (a: Dated, b: Dated): number => (b.created_at ?? '').localeCompare(a.created_at ?? '');

const mostFinalFirst = (a: BonusHistoryEntry, b: BonusHistoryEntry): number =>
  historyRank(b) - historyRank(a) || newestFirst(a, b);

/** The entry that sorting would put first. */
const firstBy = (order: typeof mostFinalFirst, entries: BonusHistoryEntry[]): BonusHistoryEntry =>
  entries.reduce((best, entry) => (order(entry, best) < 0 ? entry : best));

/** All entries of one ride make one row, which tells how the ride's Bonus ended. */
export function buildBonusHistoryRows(entries: readonly BonusHistoryEntry[], t: TranslateText): BonusHistoryRow[] {
  // Each list is created with its first entry, so none is empty when it is reduced without a
  // starting value.
  const groups = new Map<string, BonusHistoryEntry[]>();
  for (const entry of entries) {
    // Trimmed so that " r" and "r" fall into the same group.
    const rideId = trimmed(entry.ride_id);
    // The prefixes keep a ride and an entry apart that happen to have the same id.
    const key = rideId ? `ride:${rideId}` : `item:${entry.id}`;
    groups.set(key, [...(groups.get(key) ?? []), entry]);
  }
  const rows = [...groups].map(([id, group]): BonusHistoryRow => {
    const latest = firstBy(newestFirst, group);
    // Of a capture at 10:20 and a release at 10:21, the capture leads with rank 5 against 4. The
    // row then shows the capture's status and amount, dated 10:21.
    const lead = firstBy(mostFinalFirst, group);
    return {
      id,
      title: lead.ride_id ? t('bonus.rideBonusActivity') : historyLabel(lead, t),
      status: translateBonusStatus(historyStatus(lead), t),
      amount: lead.amount,
      ride_id: lead.ride_id,
      created_at: latest.created_at || lead.created_at,
      ledger_journal_id: lead.ledger_journal_id || latest.ledger_journal_id,
      count: group.length,
    };
  });
  return rows.sort(newestFirst);
}
