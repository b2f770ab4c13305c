import { fireEvent, screen } from '@testing-library/react-native';
import { drawInApp } from '../../../test_kit/render';
import { Frame } from '../../ui_kit/frame/frame';
import { PageWindow } from './page_window';

test('a window offers the ways out of a lost write that its page has, which it covers', async () => {
  const onReconcile = jest.fn();
  const page = (
    <Frame t={(key) => key} pending onReconcile={onReconcile}>
      <PageWindow title="Terms" animation="fade" backLabel="Back" onBack={() => {}} onClose={() => {}} footer={null}>
        {null}
      </PageWindow>
    </Frame>
  );
  await drawInApp(page);
  const checks = screen.getAllByRole('button', { name: 'kelvo.reconcile' });
  expect(checks).toHaveLength(2);
  fireEvent.press(checks[1] as never);
  expect(onReconcile).toHaveBeenCalledTimes(1);
});
