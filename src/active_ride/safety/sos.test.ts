import { threadsOf } from '../../../local_service/communication/threads';
import { until } from '../../test_kit/home_screen';
import { phone } from '../../test_kit/phone';
import { rideScreenBench } from '../../test_kit/ride_screen';
import { confirmPassengerSos } from './sos';

const bench = rideScreenBench();

test.each(['SOS sent', 'SOS failed'])(
  'an alarm goes out also when the ride has ended under its question: %s',
  async (told) => {
    const screen = await bench.open('in_progress');
    confirmPassengerSos(screen.ride);
    await bench.run('ride_next');
    await screen.reaches((s) => s.exitNavigated);
    screen.close();
    if (told === 'SOS failed') {
      bench.world().switches.add({ match: 'POST /api/communication/*', refuse: { status: 409 } });
    }
    phone.dialogs.press('Send SOS');
    await until(() => phone.dialogs.current());
    expect(phone.dialogs.current()?.title).toBe(told);
    expect(threadsOf(bench.world(), bench.passengerId())).toHaveLength(told === 'SOS sent' ? 1 : 0);
  },
);
