/*
 * Shows the people assigned to an order, as compact rows or as titled cards. The outer component
 * decides whether the panel is mounted and for whom; the inner one takes the page and portraits
 * from the hook and hands each person to the chosen layout. Its notices tell a failed read from an
 * old page and from one not yet read, and the page turns drive the same hook.
 */
import { Image, StyleSheet, View } from 'react-native';
import type { AppLanguage } from '../../../localisation/languages';
import { kitStyles } from '../../../visual_kit/shop/kit_styles';
import { OrvaText } from '../../../visual_kit/shop/orva_text';
import { Card } from '../../ui_kit/controls/card';
import { cursorPaging } from '../../ui_kit/controls/cursor_paging';
import { Notice } from '../../ui_kit/controls/notice';
import { PageTurns } from '../../ui_kit/controls/page_turns';
import { Value } from '../../ui_kit/controls/value';
import type { Translate } from '../../ui_kit/copy/language_from_t';
import { shoppingLabel } from '../../ui_kit/format/labels';
import { Failure } from '../../ui_kit/frame/error_card';
import { recoveryText } from '../../ui_kit/recovery/recovery_copy';
import { useInFront } from '../work_offers/offer_watch';
import { type AssignedPerson, type PeopleInputs, useOrderPeople } from './order_people';
import { orderPeopleText } from './order_people_text';

/**
 * The roles with a row of their own in the text table. `as const` keeps them literal, so the
 * compiler checks that each is a key of that table.
 */
const ROLES = ['SELLER', 'STAFF', 'COURIER', 'ZEMRA'] as const;

type Props = PeopleInputs & { enabled: boolean; language: AppLanguage; t: Translate; compact?: boolean };

/**
 * The key remounts the panel when the actor or generation changes, so no state held by the panel
 * passes from one session to the next.
 */
export function OrderPeopleWorkspace(props: Props) {
  return props.enabled ? <People key={JSON.stringify([props.actor, props.generation])} {...props} /> : null;
}

function People({ compact = false, expectedOrderRevision, ...props }: Props) {
  const { language, t } = props;
  const inFront = useInFront();
  // Only the compact form insists on the caller's revision; the full one accepts the people of
  // whatever revision the server returns.
  const people = useOrderPeople({ ...props, expectedOrderRevision: compact ? expectedOrderRevision : undefined });
  const { page, isCurrent, error, cursor } = people;
  // Stands after the hooks, since React needs them called in the same order on each render. While
  // the screen is behind another, nothing is drawn but the hook stays mounted.
  if (!inFront) return null;
  const pending = orderPeopleText(language, 'pending');
  const Person = compact ? PersonRow : PersonCard;
  return (
    <Card title={compact ? undefined : orderPeopleText(language, 'title')}>
      {error !== null ? (
        <Failure error={error} language={language} t={t} onRead={people.refresh} />
      ) : (
        !isCurrent && <Notice text={page ? recoveryText(language, 'lastShown') : pending} />
      )}
      {page?.items.map((person) => (
        <Person key={person.slot_id} person={person} portrait={people.portraitOf(person)} language={language} t={t} />
      ))}
      {compact && isCurrent && page?.items.length === 0 && <Notice text={pending} />}
      {(isCurrent || !compact) && (
        <PageTurns
          {...cursorPaging({ cursor, nextCursor: page?.partial ? page.next_after : null }, people.turn)}
          t={t}
          titles={[t('kelvo.previous'), orderPeopleText(language, 'more')]}
          disabled={people.reading}
        />
      )}
    </Card>
  );
}

type PersonProps = { person: AssignedPerson; portrait: string | undefined; language: AppLanguage; t: Translate };

/**
 * 'COURIER' gives the courier's label; a null or unlisted role gives the pending text.
 */
const roleOf = ({ role }: AssignedPerson, language: AppLanguage) =>
  orderPeopleText(language, ROLES.find((known) => known === role) ?? 'pending');

/**
 * The label for screen readers. Without a display name it is just the opening words and a space.
 */
const spokenPortrait = ({ display_name }: AssignedPerson, language: AppLanguage) =>
  `${orderPeopleText(language, 'portrait')} ${display_name ?? ''}`;

/**
 * The business name comes before the personal one, and an empty string counts as missing. A row
 * without a portrait simply leaves the picture out.
 */
function PersonRow({ person, portrait, language }: PersonProps) {
  // A nameless person is called pending only while the assignment is; otherwise a dash stands for
  // the name.
  const nameless = person.assignment_state === 'PENDING' ? orderPeopleText(language, 'pending') : '—';
  return (
    <View style={styles.row}>
      {portrait !== undefined && (
        <Image
          source={{ uri: portrait }}
          accessible
          aria-label={spokenPortrait(person, language)}
          style={styles.round}
        />
      )}
      <View style={styles.texts}>
        <OrvaText style={kitStyles.muted}>{roleOf(person, language)}</OrvaText>
        <OrvaText style={[kitStyles.text, styles.name]}>
          {shoppingLabel(person.business_name || person.display_name, language, nameless, 'seller')}
        </OrvaText>
        {person.point_label ? (
          <OrvaText style={kitStyles.muted}>{shoppingLabel(person.point_label, language, undefined, 'point')}</OrvaText>
        ) : null}
      </View>
    </View>
  );
}

/**
 * Unlike the row, the card puts the personal name in its title, gives the business its own line
 * and says so when there is no portrait.
 */
function PersonCard({ person, portrait, language, t }: PersonProps) {
  const pending = orderPeopleText(language, 'pending');
  return (
    <Card title={person.display_name || pending}>
      <Value title={t('kelvo.role')} value={roleOf(person, language)} />
      {person.business_name ? <Value title={t('kelvo.seller')} value={person.business_name} /> : null}
      {person.point_label ? <Value title={t('kelvo.point')} value={person.point_label} /> : null}
      {portrait === undefined ? (
        <Notice text={pending} />
      ) : (
        <Image
          source={{ uri: portrait }}
          resizeMode="contain"
          accessible
          aria-label={spokenPortrait(person, language)}
          style={styles.large}
        />
      )}
    </Card>
  );
}

/**
 * A radius of 20 on a 40 by 40 picture makes it a circle.
 */
const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 12, paddingVertical: 6 },
  texts: { flex: 1 },
  name: { fontWeight: '600' },
  round: { width: 40, height: 40, borderRadius: 20 },
  large: { width: 128, height: 128 },
});
