/*
 * Decides what the marketplace's home shows: a closed notice when there is no marketplace profile,
 * another when the entry belongs to the seller's app, else the buyer's workspace. The profile is
 * checked first, so without one even a seller's entry gets the unavailable notice.
 */
import { kelvoProfile } from '../../core_api/edition_profile';
import { useLanguagePreference } from '../../localisation/language_preference';
import { Notice } from '../../marketplace/ui_kit/controls/notice';
import { Frame } from '../../marketplace/ui_kit/frame/frame';
import { BuyerWorkspace } from '../../marketplace/workspace/buyer_workspace';
import type { BuyerRootParams, PassengerScreenProps } from '../../navigation/routes';

/**
 * Contexts must match whole, while a screen counts by how it begins: `SellerOrders` is the
 * seller's, `MySeller` isn't.
 */
const SELLER_CONTEXTS = ['SELLER', 'MY_BUSINESS', 'PARTNER_STAFF'];

/** True for an entry that belongs to the seller's app. */
export const sellerBoundary = ({ context = '', screen = '' }: BuyerRootParams = {}): boolean =>
  SELLER_CONTEXTS.includes(context) || /^(Seller|Business)/.test(screen);

export default function CustomerKelvoScreen({ navigation, route }: PassengerScreenProps<'Home'>) {
  const { t } = useLanguagePreference();
  const closed = (title: string, notice: string) => (
    <Frame t={t} title={title} back={navigation.goBack}>
      <Notice text={notice} />
    </Frame>
  );
  if (!kelvoProfile()) return closed('ORVA Kelvo', t('kelvo.unavailable'));
  if (sellerBoundary(route.params)) return closed('ORVA Business', t('kelvo.business.customerBoundary'));
  // Compared with true, so a param that is merely truthy, such as the text "false", doesn't open
  // the profile.
  return <BuyerWorkspace initialProfile={route.params?.buyerProfile === true} />;
}
