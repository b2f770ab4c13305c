/*
 * Checks that the form's heading is the source's name in the chosen language: 'Cucumbers' from the
 * English names comes before the plain name, and the typed 'basil' plays no part.
 */
import { render, screen } from '@testing-library/react-native';
import { BuyerFindProductPresentation } from './find_presentation';

test('the form names the product that is sent, whatever is typed', () => {
  const source = { name: 'Бодиринг', names: { en: 'Cucumbers' }, unit: 'kg' };
  const typed = { description: 'basil', requested_quantity: '1', maximum: '20' };
  render(
    <BuyerFindProductPresentation
      {...{ ...typed, source, currency: 'TJS', onChange: () => {} }}
      language="en"
      t={(key) => key}
    />,
  );
  expect(screen.getByRole('heading', { name: 'Cucumbers' })).toBeOnTheScreen();
});
