/*
 * Draws a call's stream with the native view of react-native-webrtc, which takes a stream's URL
 * and not the stream itself. The library is required when the component renders, not on import.
 */
import { StyleSheet } from 'react-native';
import type { MediaStream } from 'react-native-webrtc';
import type { CallVideoProps } from './call_video.types';

const system = () => require('react-native-webrtc') as typeof import('react-native-webrtc');

export function CallVideo({ stream, isOwn = false }: CallVideoProps) {
  const { RTCView } = system();
  return (
    <RTCView
      streamURL={(stream.source as MediaStream).toURL()}
      objectFit="cover"
      mirror={isOwn}
      zOrder={isOwn ? 1 : 0}
      style={StyleSheet.absoluteFill}
    />
  );
}
