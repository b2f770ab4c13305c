import { requiredPerson } from '../../local_service/accounts/people';
import { type Source, sources } from '../../local_service/marketplace/baskets/sources';
import { saveProfile } from '../../local_service/marketplace/profiles/profiles';
import type { LocalService } from '../../local_service/server';
import { callService } from '../../local_service/test_client';
import { type TownCountry, townIn } from '../../local_service/town/countries';
import { type BuyerBasket, readBasket } from '../marketplace/buyer/basket/basket_records';
import { basketBinding, required } from '../marketplace/ui_kit/format/bindings';

const town = townIn('TJ') as TownCountry;
const venue = {
  id: 'bazaar',
  revision: 1,
  name: 'Bazaar',
  address: 'Row 1',
  kind: 'MARKET',
  position: town.center,
  town,
};

export const homeAddress = {
  id: 'home',
  label: 'HOME',
  country_code: 'TJ',
  city_id: town.cityId,
  street_or_area: 'Rudaki',
  house_or_building: '12',
  instructions: 'Ring twice',
  floor: 3,
  lat: '38.5678',
  lon: '68.793',
};

let buyers = 0;

/** A new buyer with a proved phone and one address, who speaks to the local service directly. */
export async function shopper({ url, world }: LocalService) {
  const number = String(++buyers).padStart(2, '0');
  const phone = `+9929012345${number}`;
  const login = {
    installation_id: `00000000-0000-4000-8000-0000000000${number}`,
    app_package: 'app.vesk.passenger',
    phone,
    password: 'rivers',
  };
  await world.operations.run('add_passenger', { phone, fullName: 'Madina', password: 'rivers' });
  const token = (await callService(url, 'POST', '/api/auth/mobile/login', { body: login })).body.access_token;
  const actor = requiredPerson(world, phone).id;
  const person = { full_name: 'Madina', phone, saved_addresses: [homeAddress] };
  saveProfile(world, actor, person).provedPhone = phone;
  const call = (path: string, body?: object, method = body ? 'POST' : 'GET') =>
    callService(url, method, `/api/kelvo${path}`, { token, body });
  const basket = async () => readBasket((await call('/basket')).body);

  /** Puts apples of this price on sale; the same id again is a new revision of them. */
  function sell(id: string, unit_price: string): Source {
    const terms = {
      name: id,
      unit: 'kg',
      family: 'WEIGHT',
      unit_price,
      quantity_rules: { minimum: '0.5', step: '0.25' },
    };
    const point = { id: 'stall', label: 'Stall 4', businessId: 'orchard', sellerName: 'Orchard' };
    const revision = (sources(world).get(id)?.revision ?? 0) + 1;
    const source: Source = {
      id,
      revision,
      type: 'REGISTERED_SELLER',
      productId: id,
      venue,
      point,
      orderable: true,
      tolerancePercent: '5',
      terms,
    };
    sources(world).set(id, source);
    return source;
  }

  async function add({ id, revision }: Source, requested_quantity: string, more = {}): Promise<BuyerBasket> {
    const held = await basket();
    const seen = {
      expected_generation: held?.context_generation ?? null,
      expected_revision: held?.current_revision ?? null,
    };
    const bound = (await call('/basket/context', { ...seen, market_id: venue.id })).body;
    const place = { browse_generation: bound.data.browse_generation, source_venue_id: venue.id };
    const body = {
      ...basketBinding(bound),
      ...place,
      offer_id: id,
      offer_revision: revision,
      requested_quantity,
      ...more,
    };
    return required(readBasket((await call(`/baskets/${bound.id}/lines`, body)).body));
  }

  return {
    actor,
    phone,
    call,
    basket,
    sell,
    add,
    profile: { actor_user_id: actor, phone: { verified: true }, profile: { data: person } },
  };
}
export type Shopper = Awaited<ReturnType<typeof shopper>>;
