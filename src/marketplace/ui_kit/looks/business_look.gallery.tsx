/*
 * Defines two gallery scenes of the business look, one with grouped controls and one with dates
 * and fields. Each scene is a component that keeps its values in local state, so its controls
 * respond without a server. Actions with no result to show get `nothing`.
 */
import { useState } from 'react';
import { useLanguagePreference } from '../../../localisation/language_preference';
import { Button } from '../controls/button';
import { Card } from '../controls/card';
import { Field } from '../controls/field';
import { Status } from '../controls/status';
import { Toggle } from '../controls/toggle';
import { Value } from '../controls/value';
import { businessCopy } from '../copy/business_copy';
import { businessDate } from '../format/business_dates';
import { Frame } from '../frame/frame';
import { nothing, scene } from '../gallery_scene';
import { BusinessChoices, BusinessDetails, BusinessMenu } from './business/business_groups';
import { BusinessNav } from './business/business_nav';
import { BusinessSearch } from './business/business_search';

/**
 * Shared by the shown date and both zone-aware fields, so they agree. It is five hours ahead of
 * UTC: 07:09Z reads as 12:09 there.
 */
const ZONE = 'Asia/Dushanbe';

function Groups() {
  const { language, t } = useLanguagePreference();
  const [tab, setTab] = useState('products');
  // Starts with text so that the search field's cross is drawn; clearing sets an empty string, and
  // the cross goes away.
  const [search, setSearch] = useState('Себ');
  // With null neither role equals the state, so both buttons start with `checked` false: still
  // choices, but none chosen.
  const [role, setRole] = useState<string | null>(null);
  // Selecting and routing both set the tab, so whichever callback the navigation uses, the scene
  // stays and only the marked tab changes.
  return (
    <Frame
      t={t}
      title="ORVA Business"
      footer={<BusinessNav selected={tab} onSelect={setTab} onRoute={setTab} toolsEnabled />}
    >
      <BusinessSearch
        label={t('kelvo.search')}
        value={search}
        onChange={setSearch}
        onSearch={nothing}
        onClear={() => setSearch('')}
        clearLabel={t('kelvo.cancel')}
      />
      <BusinessMenu>
        <Button title={t('kelvo.store.action.PUBLISHED')} />
        <Button title={t('kelvo.store.duplicate')} secondary />
        <Button title={t('kelvo.store.action.PAUSED')} secondary disabled />
      </BusinessMenu>
      <BusinessChoices title={t('kelvo.partner.employee')} identity="staff">
        {['MANAGER', 'CASHIER'].map((code) => (
          <Button
            key={code}
            title={businessCopy(language, code)}
            checked={code === role}
            onPress={() => setRole(code)}
          />
        ))}
      </BusinessChoices>
      <BusinessChoices title={t('kelvo.point')} identity="points" />
      <BusinessDetails title={t('kelvo.store.history')} summary="UNDER_REVIEW" identity="offer" defaultExpanded>
        <Status value="PROFESSIONAL" t={t} />
      </BusinessDetails>
    </Frame>
  );
}

function Dates() {
  const { language, t } = useLanguagePreference();
  const [tab, setTab] = useState('tools');
  // Read by both the value and the field below it, so an edit in the field changes the shown date
  // too.
  const [opens, setOpens] = useState('2026-03-05T07:09:00Z');
  // February 2026 has 28 days, so this field starts with a day that doesn't exist.
  const [day, setDay] = useState('31.02.2026');
  return (
    <Frame t={t} title="tools" footer={<BusinessNav selected={tab} onSelect={setTab} ordersEnabled toolsEnabled />}>
      <Card title="Боғи Ҳисор" userText>
        <Value title={t('kelvo.store.paidThrough')} value={businessDate(opens, language, ZONE)} />
        <Value title={t('kelvo.partner.reviewReason')} value="OWNER_MARKET_PLACE_SUBMISSION" reason />
        <Field title={t('kelvo.expires')} date timeZone={ZONE} value={opens} onChange={setOpens} />
        <Field title={t('kelvo.expiryDate')} date="date" compact value={day} onChange={setDay} />
        <Field title="localTime" zone value={ZONE} onChange={nothing} />
        <Toggle title={t('kelvo.partner.prepareFirst')} value={false} onChange={nothing} />
        <Field title={t('kelvo.store.description')} multiline value="" onChange={nothing} />
      </Card>
    </Frame>
  );
}

export const scenes = { groups: scene(Groups, {}, 'business'), dates: scene(Dates, {}, 'business') };
