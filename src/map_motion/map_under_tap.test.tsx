import { act, render, screen } from '@testing-library/react-native';
import { StyleSheet, Text } from 'react-native';
import { MapUnderTap } from './map_under_tap';

const map = (mode: string, choice: string) => (
  <MapUnderTap mode={mode} choice={choice}>
    <Text>Map</Text>
  </MapUnderTap>
);

test('a map takes no touch just after a press has sent it away, and any that takes the choice back', () => {
  jest.useFakeTimers();
  render(map('pickup', ''));
  const takesTouch = () => StyleSheet.flatten(screen.root.props.style).pointerEvents !== 'none';
  const steps = [
    { mode: 'pickup', choice: 'School', takes: false },
    { mode: 'pickup', choice: '', takes: true },
    { mode: 'stop', choice: '', takes: false },
  ];
  for (const { mode, choice, takes } of steps) {
    screen.rerender(map(mode, choice));
    expect(takesTouch()).toBe(takes);
    act(() => jest.advanceTimersByTime(400));
    expect(takesTouch()).toBe(true);
  }
});
