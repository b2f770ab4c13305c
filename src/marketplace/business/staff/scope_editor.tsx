/*
 * Draws the role templates and the limits of a grant: mode, period, market, facilities and, for a
 * helper, the allowed actions. State comes from the staff store, and each control sends a partial
 * edit to page.edit. Markets and facilities are read page by page on request, so a stored choice
 * can exist before its name is listed. Turning a helper action on or off also recalculates the
 * permissions, which is why those edits pass through withActions.
 */
import { Button } from '../../ui_kit/controls/button';
import { Field } from '../../ui_kit/controls/field';
import { Notice } from '../../ui_kit/controls/notice';
import { Toggle } from '../../ui_kit/controls/toggle';
import { Value } from '../../ui_kit/controls/value';
import { isBusy } from '../point_page/point_page';
import { toggled, withActions, withMode, withTemplate } from './grant_editor';
import { GRANT_MODES, HELPER, helperActions, MOST_FACILITIES, type RoleTemplate, roleTemplates } from './staff_grant';
import { useStaff, useStaffState } from './staff_store';

/**
 * The buttons follow the key order of roleTemplates. The cast is needed because Object.keys is
 * typed as plain strings.
 */
const TEMPLATES = Object.keys(roleTemplates) as RoleTemplate[];

/**
 * The button to clear depends on the chosen id and not on the options, so a market that isn't
 * among the loaded ones can still be removed.
 */
function Markets() {
  const { page, t } = useStaff();
  const { options, next, chosen, busy } = useStaffState((state) => ({
    ...state.markets,
    chosen: state.editor.market,
    busy: isBusy(state),
  }));
  return (
    <>
      <Button
        secondary
        title={t('kelvo.staffScope.chooseMarket')}
        disabled={busy}
        onPress={() => page.readMarkets(0)}
      />
      {options.map(({ id, name }) => (
        <Button
          key={id}
          userText
          title={name}
          checked={id === chosen}
          disabled={busy}
          onPress={() => page.edit({ market: id })}
        />
      ))}
      {next !== null && (
        <Button secondary title={t('kelvo.more')} disabled={busy} onPress={() => page.readMarkets(next)} />
      )}
      {chosen !== '' && (
        <Button
          secondary
          title={t('kelvo.staffScope.clearMarket')}
          disabled={busy}
          onPress={() => page.edit({ market: '' })}
        />
      )}
    </>
  );
}

/**
 * Null and an empty list differ: null covers all facilities, while [] means that none has been
 * picked yet, and staffGrant refuses to send that.
 */
function Facilities() {
  const { page, t } = useStaff();
  const { options, next, ids, busy } = useStaffState((state) => ({
    ...state.facilities,
    ids: state.editor.facilityIds,
    busy: isBusy(state),
  }));
  // With all facilities on, picking a single one starts from an empty list: null plus 'f1' becomes
  // ['f1'], which also turns the toggle for all of them off.
  const chosen = ids ?? [];
  const all = t('kelvo.staffScope.allFacilities');
  // At the limit of 50 the facilities not yet chosen are locked, while chosen ones stay free so
  // that the user can swap one for another.
  return (
    <>
      <Toggle
        title={all}
        value={ids === null}
        disabled={busy}
        onChange={(on) => page.edit({ facilityIds: on ? null : [] })}
      />
      <Button
        secondary
        title={t('kelvo.staffScope.chooseFacilities')}
        disabled={busy}
        onPress={() => page.readFacilities()}
      />
      {options.map(({ id, name }) => (
        <Toggle
          key={id}
          title={name || t('kelvo.unknown')}
          value={chosen.includes(id)}
          disabled={busy || (chosen.length >= MOST_FACILITIES && !chosen.includes(id))}
          onChange={(on) => page.edit({ facilityIds: toggled(chosen, id, on) })}
        />
      ))}
      {next !== null && (
        <Button secondary title={t('kelvo.more')} disabled={busy} onPress={() => page.readFacilities(next)} />
      )}
      <Value title={t('kelvo.staffScope.facilityCount')} value={ids ? ids.length : all} />
    </>
  );
}

/** Role templates, and the limits of a grant in time and place. */
export function ScopeEditor() {
  const { page, t } = useStaff();
  // The point matters here for one template: MANAGER contains business_manage and members_manage,
  // which a grant bound to a point can't hold, so its button is off while a point is set.
  const { point, mode, validFrom, validUntil, actions } = useStaffState((state) => state.editor);
  const busy = useStaffState(isBusy);
  const text = (key: string) => t(`kelvo.staffScope.${key}`);
  // Adding IMPORT_DRAFT to CATALOG_DRAFT yields business_view, points_view, offers_manage and
  // imports_manage, with offers_manage held once though both actions need it.
  return (
    <>
      {TEMPLATES.map((name) => (
        <Button
          key={name}
          secondary
          title={t(`kelvo.business.template.${name}`)}
          disabled={busy || (name === 'MANAGER' && point !== '')}
          onPress={() => page.edit(withTemplate(name))}
        />
      ))}
      <Notice text={text('help')} />
      {GRANT_MODES.map((one) => (
        <Button
          key={one}
          title={text(one)}
          checked={one === mode}
          disabled={busy}
          onPress={() => page.edit(withMode(one))}
        />
      ))}
      <Field
        date
        compact
        title={text('validFrom')}
        value={validFrom}
        onChange={(validFrom) => page.edit({ validFrom })}
      />
      <Field
        date
        compact
        title={text('validUntil')}
        value={validUntil}
        onChange={(validUntil) => page.edit({ validUntil })}
      />
      <Markets />
      <Facilities />
      {mode === HELPER &&
        helperActions.map((action) => (
          <Toggle
            key={action}
            title={text(`action.${action}`)}
            value={actions.includes(action)}
            disabled={busy}
            onChange={(on) => page.edit(withActions(toggled(actions, action, on)))}
          />
        ))}
    </>
  );
}
