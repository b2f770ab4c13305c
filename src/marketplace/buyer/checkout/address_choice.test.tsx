/*
 * Renders two saved addresses in different towns and compares the order of the buttons on the
 * screen. The far one is saved first, so a match with the near one has to turn the order round,
 * while a town that fits neither keeps it.
 */
import { render, screen } from '@testing-library/react-native';
import { homeAddress } from '../../../test_kit/shopping';
import { BuyerAddressChoice } from './address_choice';
import { initialDestination } from './destination';

const at = (city_id: string, street_or_area: string) => ({
  ...homeAddress,
  id: street_or_area,
  city_id,
  street_or_area,
});

test.each([
  ['here', ['Near', 'Far']],
  ['nowhere', ['Far', 'Near', 'och.addAddress']],
])('of goods that are %s the addresses in their town stand first, or one can be added', (city_id, buttons) => {
  render(
    <BuyerAddressChoice
      goods={[{ snapshot: { city_id } as never }]}
      profile={{
        actor_user_id: 'me',
        profile: { data: { saved_addresses: [at('there', 'Far'), at('here', 'Near')] } },
      }}
      value={initialDestination}
      set={() => {}}
      t={(key) => key}
      onAdd={() => {}}
    />,
  );
  const shown = screen.getAllByText(/Near|Far|och.addAddress/).map(({ props }) => String(props.children));
  // Only the matched word is compared, as a title also holds the label.
  expect(shown.map((text) => /Near|Far|och.addAddress/.exec(text)?.[0])).toEqual(buttons);
});
