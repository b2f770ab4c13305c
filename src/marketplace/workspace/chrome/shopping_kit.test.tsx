import { act, fireEvent, render, screen } from '@testing-library/react-native';
import type { ComponentProps } from 'react';
import { Text } from 'react-native';
import { phone } from '../../../test_kit/phone';
import { ShoppingHeader } from '../../ui_kit/frame/shopping_header';
import { BuyerCountryCitySelection, BuyerShoppingLocationChoice } from '../shopping/city_choice';
import { ShoppingFooter } from './shopping_footer';

const open = () => {};

test.each<[string, Partial<ComponentProps<typeof ShoppingFooter>>, string, string | null]>([
  [
    'a catalogue',
    { active: 'catalogue', origin: 'Basket · Green Bazaar', count: 2, total: '9.50 TJS' },
    'Places',
    'Basket · Basket · Green Bazaar · 9.50 TJS',
  ],
  ['an offer without a known origin', { active: 'product', origin: 'Basket' }, 'Places', 'Basket'],
  ['goods of another city', { active: 'catalogue', showBasketSummary: false }, 'Places', null],
  ['the orders', { active: 'orders', origin: 'Basket', count: 2 }, 'Orders', null],
])('the bar under %s', (_, shown, selected, basket) => {
  render(<ShoppingFooter language="en" active="home" onHome={open} onBasket={open} {...shown} />);
  expect(screen.getByRole('tab', { selected: true })).toHaveAccessibleName(selected);
  expect(screen.queryAllByRole('button').map((one) => one.props.accessibilityLabel ?? one.props['aria-label'])).toEqual(
    basket === null ? [] : [basket],
  );
  expect(screen.getByRole('tab', { name: 'Home' })).toBeEnabled();
  expect(screen.getByRole('tab', { name: 'Profile' })).toBeDisabled();
});

test('while somebody types, the tabs give their place up, and the basket’s line stays', () => {
  render(<ShoppingFooter language="en" active="catalogue" origin="Basket" onHome={open} onBasket={open} />);
  act(() => phone.keyboard.show());
  expect(screen.queryByRole('tab')).toBeNull();
  expect(screen.getByRole('button', { name: 'Basket' })).toBeEnabled();
  act(() => phone.keyboard.hide());
  expect(screen.getByRole('tab', { name: 'Home' })).toBeEnabled();
});

test('a long title folds language and information away, and the choice of a city leaves them out', () => {
  const header = {
    language: 'en',
    title: 'Products in Dushanbe',
    about: open,
    languageControl: <Text>EN</Text>,
  } as const;
  const { rerender } = render(<ShoppingHeader {...header} titleFirst />);
  expect(screen.queryByText('EN')).toBeNull();
  fireEvent.press(screen.getByRole('button', { name: 'Additional actions' }));
  expect(screen.getByText('EN')).toBeVisible();
  rerender(<ShoppingHeader {...header} titleFirst countryCityPicker />);
  expect(screen.queryAllByRole('button')).toEqual([]);
  expect(screen.queryByText('EN')).toBeNull();
});

test('the chosen country stands first, and another one empties the search for a city', () => {
  const onCity = jest.fn();
  const lists = {
    language: 'en',
    countries: [
      { value: 'TJ', label: 'Tajikistan' },
      { value: 'RU', label: 'Russia' },
    ],
    cities: [{ value: 'm', label: 'Moscow' }],
    city: null,
    enabled: true,
    onCountry: open,
    onCity,
  } as const;
  const { rerender } = render(<BuyerCountryCitySelection {...lists} country="RU" identity="RU" />);
  const names = () =>
    screen.getAllByRole('radio').map((one) => one.props.accessibilityLabel ?? one.props['aria-label']);
  expect(names()).toEqual(['Russia', 'Tajikistan', 'Moscow']);
  fireEvent.press(screen.getByRole('radio', { name: 'Moscow' }));
  expect(onCity).toHaveBeenCalledWith('m');
  fireEvent.changeText(screen.getByLabelText('Find a city'), ' dush');
  expect(names()).toEqual(['Russia', 'Tajikistan']);
  expect(screen.getByText('No cities found')).toBeVisible();
  rerender(<BuyerCountryCitySelection {...lists} country="TJ" identity="TJ" />);
  expect(names()).toEqual(['Tajikistan', 'Russia', 'Moscow']);
});

test('a place that is not served is not offered, and the button to go on names a changed city', () => {
  const choice = { language: 'ru', selectors: null, onUseLocation: open, canContinue: true, onContinue: open } as const;
  const { rerender } = render(<BuyerShoppingLocationChoice {...choice} canUseLocation={false} />);
  expect(screen.getByRole('button', { name: 'Использовать текущее место' })).toBeDisabled();
  expect(screen.getByRole('button', { name: 'Продолжить' })).toBeEnabled();
  rerender(<BuyerShoppingLocationChoice {...choice} canUseLocation changing selectedCityName="Москва" />);
  expect(screen.getAllByRole('button').map((one) => one.props['aria-label'])).toHaveLength(1);
  expect(screen.getByRole('button', { name: 'Выбрать Москву' })).toBeEnabled();
});
