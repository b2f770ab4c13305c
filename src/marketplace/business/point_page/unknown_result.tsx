/*
 * Shows the ways to settle a write whose result is unknown, and nothing while no write is
 * unresolved. Settling runs through the page's `recover`, and the controls are disabled during a
 * write.
 */
import type { AppLanguage } from '../../../localisation/languages';
import type { KelvoAPI } from '../../runtime/api/kelvo_api';
import type { Translate } from '../../ui_kit/copy/language_from_t';
import { UnsettledWrite } from '../../ui_kit/frame/unsettled_write';
import type { PointPage, PointPageState } from './point_page';

type Props = {
  api: KelvoAPI;
  page: Pick<PointPage, 'recover'>;
  state: PointPageState;
  language: AppLanguage;
  t: Translate;
};

export function UnknownResult({ page, state, ...props }: Props) {
  const { unresolved, isOwnWrite, writing } = state;
  return unresolved && <UnsettledWrite {...props} recover={page.recover} isOwnWrite={isOwnWrite} disabled={writing} />;
}
