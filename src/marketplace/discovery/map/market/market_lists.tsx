/*
 * Holds the heading and the paging shared by the map's lists; the caller keeps the page number,
 * which starts at 0.
 */
import type { AppLanguage } from '../../../../localisation/languages';
import { kitStyles } from '../../../../visual_kit/shop/kit_styles';
import { OrvaText } from '../../../../visual_kit/shop/orva_text';
import { Button } from '../../../ui_kit/controls/button';
import { marketMapText } from './market_map_text';

const PAGE = 30;

/**
 * Page 1 is items 30 to 59. A page past the end gives an empty list, not an error.
 */
export const pageOf = <Item,>(items: readonly Item[], page: number) => items.slice(page * PAGE, (page + 1) * PAGE);

/**
 * With 61 items, pages 0 and 1 offer the next page and page 2 does not, as 61 is not above 90. The
 * second button goes straight back to page 0.
 */
export function Pager({
  language,
  count,
  page,
  onPage,
}: {
  language: AppLanguage;
  count: number;
  page: number;
  onPage: (page: number) => void;
}) {
  return (
    <>
      {count > (page + 1) * PAGE && <Button title={marketMapText(language, 'more')} onPress={() => onPage(page + 1)} />}
      {page > 0 && <Button title={marketMapText(language, 'clear')} secondary onPress={() => onPage(0)} />}
    </>
  );
}

export function Heading({ text }: { text: string }) {
  return (
    <OrvaText role="heading" style={kitStyles.heading}>
      {text}
    </OrvaText>
  );
}
