import { textOf } from '../../../../toolkit/lenient_values';
import { CompactSelect } from '../../../../visual_kit/shop/compact_select';
import { businessRecord, displayName } from '../../../business/business_records';
import { venueName } from '../../../discovery/places/commerce_search';
import { serviceCountryChoices } from '../../../discovery/places/service_countries';
import { Button } from '../../../ui_kit/controls/button';
import { Field } from '../../../ui_kit/controls/field';
import { Notice } from '../../../ui_kit/controls/notice';
import { businessFormCopy } from '../../../ui_kit/copy/business/business_page_copy';
import { territoryCountryName } from '../../../ui_kit/copy/territory_names';
import { reason } from '../../../ui_kit/format/bindings';
import { BusinessPrimaryAction } from '../../../ui_kit/looks/business_page/business_actions';
import { BusinessForm } from '../../../ui_kit/looks/business_page/business_form';
import { isHeld, useSeller, useSellerState } from '../seller_context';
import { emptied, readOf, type SellerState } from '../store/seller_state';
import type { SellerWorkspaceStore } from '../store/seller_store';

/** Also where the person has left the form: the next press on it would create the business again. */
const emptyForm = ({ get, set }: SellerWorkspaceStore) => set({ newBusiness: emptied(get().newBusiness) });

/** The point chosen before belongs to another business. */
const openCreated = (workspace: SellerWorkspaceStore, reply: unknown) =>
  workspace.set({ business: businessRecord.parse(reply), point: null, portionID: null, tab: 'seller' });

type NewBusiness = SellerState['newBusiness'];

const isComplete = ({ country, market, name }: NewBusiness) => market?.country_code === country && name !== '';

async function createBusiness(workspace: SellerWorkspaceStore): Promise<void> {
  const form = workspace.get().newBusiness;
  if (!isComplete(form)) return;
  const { name, description, market } = form;
  const body = { reason, name, description: description || null, country_code: form.country, city_id: market?.city_id };
  const isOwned = workspace.ownership();
  await workspace.run(
    async () => {
      const reply = await workspace.owner.api.createBusiness(body);
      if (isOwned()) emptyForm(workspace);
      return reply;
    },
    (reply) => openCreated(workspace, reply),
  );
}

export function NewBusinessForm() {
  const { workspace, language, t } = useSeller();
  const form = useSellerState((state) => state.newBusiness);
  const { markets = [] } = useSellerState(readOf);
  const disabled = useSellerState(isHeld);
  const edit = (change: Partial<NewBusiness>) => workspace.set({ newBusiness: { ...form, ...change } });
  const titled = (key: 'country' | 'market') => ({
    title: businessFormCopy(language, key),
    placeholder: businessFormCopy(language, key),
  });
  return (
    <BusinessForm title={t('kelvo.businessSetup')}>
      <Notice text={t('kelvo.pointReviewBoundary')} />
      <CompactSelect
        {...titled('country')}
        value={form.country}
        options={serviceCountryChoices.map((value) => ({ value, label: territoryCountryName(value, language) }))}
        onChange={(country) => edit({ country, market: null })}
      />
      <CompactSelect
        {...titled('market')}
        identity={form.country}
        value={textOf(form.market?.id)}
        options={markets.map((market) => ({
          value: textOf(market.id),
          label: venueName(market, language) || displayName(market, language, t),
        }))}
        onChange={(id) => edit({ market: markets.find((market) => market.id === id) ?? null })}
      />
      <Field title={t('kelvo.businessName')} value={form.name} onChange={(name) => edit({ name })} />
      <Field
        multiline
        title={t('kelvo.businessDescription')}
        value={form.description}
        onChange={(description) => edit({ description })}
      />
      <BusinessPrimaryAction>
        <Button
          title={t('kelvo.createBusiness')}
          disabled={disabled || !isComplete(form)}
          onPress={() => createBusiness(workspace)}
        />
      </BusinessPrimaryAction>
    </BusinessForm>
  );
}
