/*
 * Reads list replies from the server into typed items. Countries and general pages share one
 * strict reader, and the general page adds what is needed to ask for the next one.
 */
import { z } from 'zod';
import { fieldsOf, textOf } from '../../../toolkit/lenient_values';

export const PAGE_SIZE = 20;
const MOST_COUNTRIES = 30;

function itemsOf<Item>(reply: unknown, item: z.ZodType<Item>, most: number): Item[] {
  // The list may come bare or under items. One malformed item or one too many rejects the whole
  // reply, while an empty list passes.
  const { data } = z
    .array(item)
    .max(most)
    .safeParse(Array.isArray(reply) ? reply : fieldsOf(reply).items);
  if (!data) throw new Error('ONBOARDING_PAGE_INVALID');
  return data;
}

const country = z.object({ country_code: z.string(), name: z.string().nullish() });
export type OnboardingCountry = z.output<typeof country>;
export const readCountries = (reply: unknown): OnboardingCountry[] => itemsOf(reply, country, MOST_COUNTRIES);

const listed = z.looseObject({ id: z.string() });
export type ListedItem = z.output<typeof listed>;
export type ListPage = { items: ListedItem[]; hasMore: boolean; nextAfter: string | undefined };

export function readListPage(reply: unknown): ListPage {
  const items = itemsOf(reply, listed, PAGE_SIZE);
  const { has_more, next_after } = fieldsOf(reply);
  // Without has_more a full page suggests another: 20 items give true, 19 give false.
  return {
    items,
    hasMore: Boolean(has_more ?? items.length === PAGE_SIZE),
    nextAfter: textOf(next_after) || undefined,
  };
}

export const itemName = ({ display_name, local_name, name, label, title }: ListedItem): string =>
  textOf(display_name || local_name || name || label || title);
