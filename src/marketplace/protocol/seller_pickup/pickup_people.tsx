/*
 * Shows the people of a pickup and leads both sides through recognising each other. The seller's
 * side first claims the release, each side then attests that it sees the other, and after that the
 * collector issues and shows a code which the seller enters. What is offered follows from the
 * current view and the actor, not from local state, so a press changes these controls only through
 * a newer view.
 */
import { Image, StyleSheet, View } from 'react-native';
import { orvaColors } from '../../../visual_kit/shop/design_tokens';
import { OrvaIcon } from '../../../visual_kit/shop/orva_icon';
import { Button } from '../../ui_kit/controls/button';
import { Card } from '../../ui_kit/controls/card';
import { Notice } from '../../ui_kit/controls/notice';
import { Value } from '../../ui_kit/controls/value';
import { PurposeCodeEntry } from '../codes/purpose_code_entry';
import { askForPickupCode, sellerPickupText, waitingForPickupSeller } from '../codes/seller_pickup_text';
import type { PickupPartProps } from './pickup_controls';
import { CLAIM_BLOCKER, cardOf, isHolder, type SellerPickupRole } from './pickup_view';

export function PickupPortrait({ uri, name }: { uri: string | undefined; name: string }) {
  if (uri) return <Image accessible accessibilityLabel={name} source={{ uri }} style={styles.portrait} />;
  return (
    <View style={styles.portrait}>
      <OrvaIcon name="user-round" size={48} />
    </View>
  );
}

/** Who at the point releases the goods. A colleague may take that over. */
export function ReleaseClaim({ pickup, view }: PickupPartProps) {
  const { language } = pickup;
  // Whoever gets no claim button, on either side, still sees the waiting notice if the claim
  // blocker is in the view.
  if (!pickup.isSeller || !view.can_claim_release || isHolder(view, pickup.actor)) {
    return view.blockers.includes(CLAIM_BLOCKER) ? <Notice text={waitingForPickupSeller(language)} /> : null;
  }
  // Any numeric revision, 0 included, means that the release was claimed before, so the button
  // offers a change instead of a first claim.
  return (
    <Button
      literal
      title={sellerPickupText(language, typeof view.release_revision === 'number' ? 'change' : 'claim')}
      disabled={pickup.disabled}
      onPress={() => pickup.press('CLAIM')}
    />
  );
}

type Person = Exclude<SellerPickupRole, 'CASHIER'>;

/** The one whom this side has to recognise, and this side's own. */
export const peopleOf = (isSeller: boolean): [other: Person, own: Person] =>
  isSeller ? ['RECIPIENT', 'SELLER'] : ['SELLER', 'RECIPIENT'];

export function PickupPerson({ pickup, view, person }: PickupPartProps & { person: Person }) {
  const { t } = pickup;
  // The collector's names are fixed texts that don't go through t, so they read the same in each
  // language.
  const roles = { SELLER: t('kelvo.seller'), RECIPIENT: pickup.role === 'ZEMRA' ? 'Kelvo Boy' : 'Courier' };
  const card = cardOf(view, person);
  // The pending text also names the portrait, but the card is marked as user text only when a real
  // display name is there.
  const name = card?.display_name || t('kelvo.pending');
  return (
    <Card title={name} userText={Boolean(card?.display_name)}>
      <PickupPortrait uri={pickup.portraitOf(card)} name={name} />
      <Value title={t('kelvo.role')} value={roles[person]} />
    </Card>
  );
}

/** Each side says that it sees the other; then the collector shows a code and the seller enters it. */
export function PickupAuthorization({ pickup, view }: PickupPartProps) {
  const { language, disabled, isSeller, actor } = pickup;
  // A collector takes part without further conditions. On the seller's side it takes both the
  // permission to claim and being the current holder.
  const takesPart = !isSeller || (view.can_claim_release && isHolder(view, actor));
  // Without a binding key there is nothing to attest to, and once an authorization is there these
  // controls have done their work.
  if (!view.binding_key || view.authorization || !takesPart) return null;
  const hasAttested = view.visually_confirmed_by.some((id) => id === actor);
  // For a seller this is the RECIPIENT card, for a collector the SELLER card. While it is missing
  // the attest button stays disabled; its portrait revision goes out with the attestation, which
  // ties that to the portrait then in the view.
  const other = cardOf(view, peopleOf(isSeller)[0]);
  // Without a challenge the seller is told to ask for a code and the collector can issue one; with
  // a challenge the seller gets the entry field and the collector can show the code.
  return (
    <>
      {!hasAttested && (
        <Button
          literal
          title={sellerPickupText(language, 'person')}
          disabled={disabled || !other}
          onPress={() =>
            pickup.press('VISUAL_ATTEST', {
              person_seen: true,
              counterpart_portrait_revision: other?.portrait_revision,
            })
          }
        />
      )}
      {hasAttested && isSeller && !view.challenge && <Notice text={askForPickupCode(language)} />}
      {hasAttested && !isSeller && (
        <Button
          literal
          title={sellerPickupText(language, view.challenge ? 'show' : 'issue')}
          disabled={disabled}
          onPress={() => (view.challenge ? pickup.show('PICKUP_AUTHORIZATION') : pickup.press('ISSUE'))}
        />
      )}
      {hasAttested && isSeller && view.challenge && (
        <PurposeCodeEntry
          draftActive
          purpose="PICKUP_AUTHORIZATION"
          challenge={view.challenge}
          language={language}
          disabled={disabled}
          onVerify={(proof) => pickup.act('VERIFY', proof)}
        />
      )}
    </>
  );
}

const styles = StyleSheet.create({
  portrait: {
    width: 128,
    height: 128,
    borderRadius: 16,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: orvaColors.pale,
  },
});
