/*
 * Draws the form for a staff grant: who it is for, the trading point, the permissions, the limits,
 * and the buttons that save or revoke it. The parts take no grant from their parent; each reads
 * the shared staff store through useStaffState and sends partial edits to page.edit. Choices that
 * affect other fields go through the helpers of the grant editor, so that one press makes one
 * consistent edit. An open membership is edited, and without one the same form makes an
 * invitation.
 */
import { StyleSheet, View } from 'react-native';
import type { AppLanguage } from '../../../localisation/languages';
import { showAlert } from '../../../platform/dialogs';
import { CompactSelect } from '../../../visual_kit/shop/compact_select';
import { kitStyles } from '../../../visual_kit/shop/kit_styles';
import { useBusinessVisual } from '../../../visual_kit/shop/looks';
import { OrvaMaterialIcons } from '../../../visual_kit/shop/orva_material_icons';
import { OrvaText } from '../../../visual_kit/shop/orva_text';
import { Button } from '../../ui_kit/controls/button';
import { Field } from '../../ui_kit/controls/field';
import { Toggle } from '../../ui_kit/controls/toggle';
import { businessLabel } from '../../ui_kit/copy/business_copy';
import { useRevealed } from '../../ui_kit/frame/frame_scroll';
import { BusinessDetails } from '../../ui_kit/looks/business/business_groups';
import { BusinessPrimaryAction } from '../../ui_kit/looks/business_page/business_actions';
import { BusinessAdvanced } from '../../ui_kit/looks/business_page/business_options';
import type { BusinessMembership } from '../business_records';
import { isBusy } from '../point_page/point_page';
import { toggled, withPoint } from './grant_editor';
import { ScopeEditor } from './scope_editor';
import { staffCopy } from './staff_copy';
import { domains, HELPER, isWholeBusinessPermission } from './staff_grant';
import { maySave, mayWrite, useStaff, useStaffState } from './staff_store';

/**
 * Shown directly in the form, while the rest sits in a folded-away section.
 */
const EVERYDAY = ['offers_manage', 'fulfillment_manage', 'payments_manage'];
/**
 * Computed from the full list, so a permission added to domains appears in the form without a
 * change here.
 */
const OTHERS = domains.filter((name) => !EVERYDAY.includes(name));

/**
 * Needs both the business look and an open membership; an invitation has no header. The key
 * remounts the header when another member is opened, so that it is revealed again for that member.
 */
function MemberHeader() {
  const look = useBusinessVisual();
  const open = useStaffState((state) => state.open);
  return look && open && <OpenMember key={open.id} member={open} language={look.language} />;
}

/** Comes into sight: the press was in the list above, which may be long. */
function OpenMember({ member, language }: { member: BusinessMembership; language: AppLanguage }) {
  const { t } = useStaff();
  const box = useRevealed(1);
  // A missing role is shown as unknown instead of an empty label.
  const role = member.role ? businessLabel(member.role, language) : t('kelvo.unknown');
  return (
    <View ref={box} collapsable={false} style={styles.member}>
      <OrvaMaterialIcons name="person-outline" size={28} />
      <View style={styles.words}>
        <OrvaText role="heading" style={kitStyles.heading}>
          {member.display_name || t('kelvo.business.staff')}
        </OrvaText>
        <OrvaText style={kitStyles.muted}>{[t('kelvo.membership'), role].join(' · ')}</OrvaText>
      </View>
    </View>
  );
}

/**
 * Offers the same options twice: as a select when the business look is on, and as plain buttons in
 * the advanced part.
 */
function PointChoice() {
  const { page, t } = useStaff();
  const { editor, points, busy } = useStaffState((state) => ({
    editor: state.editor,
    points: state.points,
    busy: isBusy(state),
  }));
  // The empty value stands for the whole business and matches an empty editor.point, so exactly
  // that option is checked for an unbound grant.
  const options = [
    { value: '', label: t('kelvo.business.wholeBusiness') },
    ...points.map(({ id, label }) => ({ value: id, label: label || t('kelvo.point') })),
  ];
  // Goes through withPoint because choosing a point must also drop business_manage and
  // members_manage; editing the point alone would leave a grant that staffGrant refuses.
  const choose = (point: string) => page.edit(withPoint(editor, point));
  // The hook sits inside the markup, yet it runs on every render because it is the first operand.
  // Put behind another condition, it would break the order of hooks.
  return (
    <>
      {useBusinessVisual() && (
        <CompactSelect
          title={t('kelvo.point')}
          placeholder={t('kelvo.point')}
          value={editor.point}
          options={options}
          enabled={!busy}
          onChange={choose}
        />
      )}
      <BusinessAdvanced>
        {options.map(({ value, label }) => (
          <Button
            key={value}
            userText={value !== ''}
            title={label}
            checked={value === editor.point}
            disabled={busy}
            onPress={() => choose(value)}
          />
        ))}
      </BusinessAdvanced>
    </>
  );
}

/**
 * Draws one toggle per given name, but edits the complete permission list, so the everyday and the
 * other group don't erase each other's choices.
 */
function Permissions({ names }: { names: string[] }) {
  const { page, t } = useStaff();
  // In helper mode the toggles are locked: there the permissions follow from the chosen actions,
  // and a manual change would no longer match them.
  const { permissions, hasPoint, isFixed } = useStaffState((state) => ({
    permissions: state.editor.permissions,
    hasPoint: state.editor.point !== '',
    isFixed: isBusy(state) || state.editor.mode === HELPER,
  }));
  return names.map((name) => (
    <Toggle
      key={name}
      title={t(`kelvo.business.permission.${name}`)}
      value={permissions.includes(name)}
      disabled={isFixed || (hasPoint && isWholeBusinessPermission(name))}
      onChange={(on) => page.edit({ permissions: toggled(permissions, name, on) })}
    />
  ));
}

function Actions() {
  const { page, t } = useStaff();
  const look = useBusinessVisual();
  // Saving and revoking have separate conditions, so an edit that can't be saved yet need not
  // block a revocation.
  const { open, editor, canSave, canRevoke } = useStaffState((state) => ({
    open: state.open,
    editor: state.editor,
    canSave: maySave(state),
    canRevoke: mayWrite(state),
  }));
  // page.revocation() is called while the alert is being built, and what it returns runs on
  // confirmation. Passing page.revocation itself would only create that handler on the press and
  // never run it.
  const askToRevoke = () =>
    showAlert(t('kelvo.business.revoke'), t('kelvo.business.revokeHelp'), [
      { text: t('kelvo.cancel'), style: 'cancel' },
      { text: t('kelvo.confirm'), style: 'destructive', onPress: page.revocation() },
    ]);
  // The intent is a text of the member's id and the whole editor, so it differs after any edit or
  // when another member is opened. For an invitation the missing id becomes null in the JSON.
  return (
    <>
      <Field title={t('kelvo.reason')} value={editor.reason} onChange={(reason) => page.edit({ reason })} />
      <BusinessPrimaryAction
        title={open && look ? staffCopy(look.language, 'saveAccess') : undefined}
        intent={JSON.stringify([open?.id, editor])}
      >
        <Button title={t(open ? 'kelvo.save' : 'kelvo.business.invite')} disabled={!canSave} onPress={page.save} />
      </BusinessPrimaryAction>
      {open && open.status !== 'REVOKED' && (
        <BusinessAdvanced>
          <Button secondary title={t('kelvo.business.revoke')} disabled={!canRevoke} onPress={askToRevoke} />
        </BusinessAdvanced>
      )}
    </>
  );
}

/** The grant of the open membership, or of the person who is being invited. */
export function GrantForm() {
  // The owner's grant isn't editable, so nothing is drawn for that role. The identity ties the
  // folding sections to one member, or to the invitation.
  const { t } = useStaff();
  const { identity, isOwner } = useStaffState(({ open }) => ({
    identity: open?.id ?? 'invitation',
    isOwner: open?.role === 'OWNER',
  }));
  if (isOwner) return null;
  return (
    <>
      <BusinessAdvanced>
        <BusinessDetails title={t('kelvo.staffScope.help')} identity={identity}>
          <ScopeEditor />
        </BusinessDetails>
      </BusinessAdvanced>
      <MemberHeader />
      <PointChoice />
      <Permissions names={EVERYDAY} />
      <BusinessAdvanced>
        <BusinessDetails title={t('kelvo.business.staffBoundary')} identity={identity}>
          <Permissions names={OTHERS} />
        </BusinessDetails>
      </BusinessAdvanced>
      <Actions />
    </>
  );
}

/**
 * The words take the width that the icon leaves, which lets a long name wrap inside the row.
 */
const styles = StyleSheet.create({
  member: { flexDirection: 'row', alignItems: 'center', gap: 12, marginVertical: 10 },
  words: { flex: 1 },
});
