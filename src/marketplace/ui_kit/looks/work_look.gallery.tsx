/*
 * Draws the work look's components in sample pages, one function to a page, and exports them as
 * gallery scenes. The sample data is fixed and shared, while the interface texts come from the
 * copy functions in the language that `useLanguagePreference` gives. Many presses go to `nothing`;
 * the other handlers only set local state, so tabs, the cash field and one toggle respond. A page
 * function can serve several scenes through its props, as packing does with `busy`.
 */
import { useState } from 'react';
import { useLanguagePreference } from '../../../localisation/language_preference';
import { Button } from '../controls/button';
import { Value } from '../controls/value';
import { workCorrectionText } from '../copy/work/work_correction_text';
import { workPresentationText, workSettingsText, workTransportSettingsLabel } from '../copy/work/work_page_texts';
import { workText } from '../copy/work/work_text';
import { Frame } from '../frame/frame';
import { nothing, scene } from '../gallery_scene';
import type { WorkPackingPackage } from './work/packing_groups';
import { WorkRoleTile, WorkVenueCard } from './work/work_cards';
import { WorkNav } from './work/work_nav';
import { WorkPackingOverview } from './work/work_packing_overview';
import { WorkDiagnosticTools, WorkDisclosure, WorkMountedDisclosure, WorkSection } from './work/work_sections';
import { WorkPage, type WorkTab } from './work_page/work_page';
import { WorkPrimaryAction } from './work_page/work_primary_action';
import { WorkProfilePresentation } from './work_page/work_profile_presentation';
import { WorkInfoPanel, WorkPreferenceField, WorkPreferenceToggle } from './work_page/work_rows';

const [ZEMRA, COURIER, TAXI] = ['ZEMRA', 'COURIER', 'TAXI'];

/**
 * Goes straight to `WorkNav` in the footer of a plain `Frame`, because its 'earnings' tab is not
 * among the ids of `WorkTab`, which `WorkPage` is bound to.
 */
const FIVE_TABS = [
  { id: 'work', label: 'work', icon: 'work-outline' },
  { id: 'observations', label: 'observations', icon: 'leaf' },
  { id: 'history', label: 'history', icon: 'history' },
  { id: 'earnings', label: 'earnings', icon: 'wallet' },
  { id: 'settings', label: 'settings', icon: 'settings' },
] as const;

/**
 * Has no `eligible` field: `Markets` adds it for the card that can be opened and leaves it out on
 * the disabled one.
 */
const venue = {
  venue_id: 'mehrgon',
  venue_name: 'Меҳргон',
  country_code: 'TJ',
  city_code: 'dushanbe',
  statistics: { completed_count: 14, rating: '4.8' },
};

/**
 * The base of all three packages. `quantity` is a string here and a number for the dill, so the
 * overview must take both forms.
 */
const apples = {
  seller_name: 'Боғи Ҳисор',
  line_id: 'apples',
  product_name: 'Себи сурх',
  quantity: '2.5',
  unit: 'kg',
  item_check_required: true,
};
const accepted = { outcome: 'ACCEPTED' };
/**
 * The first two packages share the line 'apples' and differ by `package_id`; the third has a line
 * of its own. `apples` is spread first, so the later keys replace its values. All three require a
 * check and only the second lacks one, which leaves two of three accepted.
 */
const packages: WorkPackingPackage[] = [
  { ...apples, package_id: 'first', item_check: accepted },
  { ...apples, package_id: 'second' },
  {
    ...apples,
    package_id: 'third',
    line_id: 'dill',
    product_name: 'Шибит',
    quantity: 5,
    unit: 'bunch',
    item_check: accepted,
  },
];

function Roles() {
  const { language, t } = useLanguagePreference();
  // Must be spread before a tile's own props: that is how the taxi tile's `subtitle` replaces this
  // one.
  const tile = { language, onPress: nothing, subtitle: workText(language, 'checkOnOpen') };
  return (
    <Frame t={t} title="ORVA Work">
      <WorkRoleTile {...tile} role={ZEMRA} current="CONSOLIDATED_READY" obligations={2} />
      <WorkRoleTile {...tile} role={COURIER} />
      <WorkRoleTile {...tile} role={TAXI} subtitle={workText(language, 'taxiPaused')} disabled />
    </Frame>
  );
}

function Markets() {
  const { language, t } = useLanguagePreference();
  // Inferred as a plain string, wide enough for the ids of `FIVE_TABS`. Choosing a tab moves the
  // selection, but the content below stays the same.
  const [tab, setTab] = useState('work');
  const reason = [workText(language, 'phone'), workText(language, 'funds')];
  return (
    <Frame
      t={t}
      title={workText(language, 'work')}
      back={nothing}
      footer={<WorkNav language={language} items={FIVE_TABS} selected={tab} onSelect={setTab} />}
    >
      <WorkSection title={workText(language, 'markets')}>
        <WorkVenueCard venue={{ ...venue, eligible: true }} language={language} onOpen={nothing} />
        <WorkVenueCard
          venue={{ ...venue, venue_name: 'Корвон' }}
          language={language}
          onOpen={nothing}
          reason={reason}
          disabled
        />
      </WorkSection>
    </Frame>
  );
}

/**
 * `busy` goes to the page, which then disables its tabs and switches its primary surface off, and
 * also to the button, which carries its own `disabled`. The tab bar shows because `onSelect` is
 * given, though `nothing` leaves it on 'work'.
 */
function Packing({ busy }: { busy?: boolean }) {
  const { language, t } = useLanguagePreference();
  return (
    <WorkPage
      t={t}
      language={language}
      role={COURIER}
      busy={busy}
      title={workText(language, 'inspection')}
      subtitle={venue.venue_name}
      back={nothing}
      onSelect={nothing}
    >
      <WorkPackingOverview packages={packages} language={language} />
      <WorkPrimaryAction intent="inspect">
        <Button title={workText(language, 'saveCheck')} disabled={busy} />
      </WorkPrimaryAction>
      <Value title={t('kelvo.expires')} value="2026-03-05T07:09:00Z" />
      <WorkDisclosure title={workCorrectionText(language, 'offerTerms')}>
        <Value title={t('kelvo.equipment')} value="CLEAN_DRY, THERMAL" />
      </WorkDisclosure>
    </WorkPage>
  );
}

function Profile() {
  const { language, t } = useLanguagePreference();
  const [tab, setTab] = useState<WorkTab>('settings');
  // The amount lies at `physical.fee.fee`, where the profile looks for it. `id` and `revision` go
  // into the intent of its primary action, here `["income","task",1]`.
  const task = { id: 'task', revision: 1, physical: { fee: { fee: '18.5', currency: 'TJS' } } };
  return (
    <WorkPage t={t} language={language} title={workText(language, 'profile')} selected={tab} onSelect={setTab}>
      <WorkProfilePresentation
        language={language}
        task={task}
        onIncome={nothing}
        onSettings={nothing}
        onSecurity={nothing}
      />
    </WorkPage>
  );
}

function Settings() {
  const { language, t } = useLanguagePreference();
  const [cash, setCash] = useState('250');
  const [on, setOn] = useState(true);
  // Gives the same text to the spoken `title` and the visible `label`. The key's type comes from
  // `workSettingsText`, so an unknown key fails to compile.
  const named = (key: Parameters<typeof workSettingsText>[1]) => ({
    title: workSettingsText(language, key),
    label: workSettingsText(language, key),
  });
  const text = (key: Parameters<typeof workPresentationText>[1]) => workPresentationText(language, key);
  // The second toggle shows the inverse of the first and moves only with it, as its own `onChange`
  // is `nothing`. The transport block is `required`, so it stands open without a button, while the
  // diagnostic tools are visible but folded: the reserve appears after a press. With no
  // `WorkPrimaryAction` here, the save button reaches the footer through `primary`.
  return (
    <WorkPage
      t={t}
      language={language}
      title={text('settings')}
      back={nothing}
      primary={<Button title={workSettingsText(language, 'save')} />}
    >
      <WorkPreferenceToggle {...named('acceptTasks')} value={on} onChange={setOn} />
      <WorkPreferenceToggle {...named('ownMoney')} value={!on} onChange={nothing} />
      <WorkPreferenceField {...named('purchasingCash')} number currency="TJS" value={cash} onChange={setCash} />
      <WorkInfoPanel accent title={text('unknown')} detail={text('unknownHelp')} />
      <WorkMountedDisclosure required title={workTransportSettingsLabel(language)}>
        <WorkInfoPanel icon="truck" title={text('subscription')} detail={text('subscriptionHelp')} />
      </WorkMountedDisclosure>
      <WorkDiagnosticTools visible title={workText(language, 'details')}>
        <Value title={workText(language, 'reserve')} value="100 TJS" />
      </WorkDiagnosticTools>
    </WorkPage>
  );
}

export const scenes = {
  roles: scene(Roles, {}, 'work'),
  markets: scene(Markets, {}, 'work'),
  packing: scene(Packing, {}, 'work'),
  packingBusy: scene(Packing, { busy: true }, 'work'),
  profile: scene(Profile, {}, 'work'),
  settings: scene(Settings, {}, 'work'),
};
