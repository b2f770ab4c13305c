import { act, render } from '@testing-library/react-native';
import { phone, resetPhone } from '../../../test_kit/phone';
import {
  BuyerOrderSurfaceContext,
  type Presentation,
  useBuyerOrderPresentation,
  useBuyerOrderSurface,
} from './order_surface';

const onPress = jest.fn();
let drawn: Presentation | null;
let taken: boolean;

const START = { identity: 'one', allowed: ['order'], enabled: true, intent: 'open', disabled: false };

function Contributor({ intent, disabled }: typeof START) {
  taken = useBuyerOrderPresentation('order', 'Your order', { title: 'Details', intent, disabled, onPress });
  return null;
}

function Page(props: typeof START) {
  const { context, presentation } = useBuyerOrderSurface(props.identity, props.allowed, props.enabled);
  drawn = presentation;
  return (
    <BuyerOrderSurfaceContext value={context}>
      <Contributor {...props} />
    </BuyerOrderSurfaceContext>
  );
}

beforeEach(() => onPress.mockClear());
afterEach(() => act(resetPhone));

test.each([
  [{ identity: 'two' }, true, 1],
  [{ intent: 'close' }, true, 1],
  [{ disabled: true }, true, 0],
  [{ enabled: false }, false, 0],
  [{ allowed: ['receipt'] }, false, 0],
])('after %j an earlier press is void', async (change, isTaken, presses) => {
  const page = await render(<Page {...START} />);
  const earlier = drawn?.action?.onPress;
  await page.rerender(<Page {...START} {...change} />);
  earlier?.();
  expect(onPress).not.toHaveBeenCalled();
  drawn?.action?.onPress();
  expect([taken, drawn !== null, onPress.mock.calls.length]).toEqual([isTaken, isTaken, presses]);
});

test('a trip to the background clears the bar and voids the press from before it', async () => {
  await render(<Page {...START} />);
  const earlier = drawn?.action?.onPress;
  await act(() => phone.app.background());
  expect(drawn).toBeNull();
  await act(() => phone.app.foreground());
  earlier?.();
  drawn?.action?.onPress();
  expect(onPress).toHaveBeenCalledTimes(1);
});
