import MaterialIcons from '@expo/vector-icons/MaterialIcons';
import { useEffect, useState } from 'react';
import { Animated, Pressable, StyleSheet, View } from 'react-native';
import { PanGestureHandler, State } from 'react-native-gesture-handler';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useStore } from 'zustand';
import { useLanguagePreference } from '../../localisation/language_preference';
import { onFirstTap } from '../../platform/double_tap';
import { orvaTheme } from '../../visual_kit/theme';
import { type LocationSelectInputs, PassengerLocationSelectSheet } from './location_select_sheet';
import { buildPricingByRideType } from './price_table';
import { PassengerRoutePreviewSheet, type RoutePreviewInputs } from './route_preview_sheet';
import { SheetMeaning } from './sheet_controls';
import {
  computeSnapHeights,
  locationSelectHeight,
  routePreviewFrame,
  type SheetLengths,
  type SheetSnap,
  snapOffsets,
} from './sheet_geometry';
import { SheetMotion, type SheetReports } from './sheet_motion';
import { useStableViewportHeight } from './stable_viewport_height';

export type HomeBottomSheetProps = RoutePreviewInputs &
  Partial<LocationSelectInputs> &
  SheetReports & {
    variant: 'route_preview' | 'location_select';
    snapTo: SheetSnap;
    selectingStop?: boolean;
    confirmDisabled: boolean;
    /** The chosen point is being confirmed. */
    confirmBusy?: boolean;
    onConfirm: () => void;
    locationRecoveryNeedsSettings?: boolean;
    onLocationRecoveryPress?: () => void;
    /** The options of the current quote. */
    pricingOptions?: unknown;
    routeLoading?: boolean;
    pricingLoading?: boolean;
  };

/** Lies over the home map: confirms a point, and once a route is previewed takes everything a request needs. */
export function HomeBottomSheet(props: HomeBottomSheetProps) {
  const { variant, stage, selectingStop, confirmDisabled } = props;
  // The same button looks for the pickup and then confirms it.
  const lacksPickup = stage === 'pickup' && confirmDisabled;
  return (
    <SheetMeaning meaning={`${variant} ${stage} ${selectingStop} ${lacksPickup}`}>
      <Sheet {...props} />
    </SheetMeaning>
  );
}

function Sheet(props: HomeBottomSheetProps) {
  const { variant, snapTo, stage = 'pickup', savedPlacesMessage } = props;
  const { onHeightChange, onSnapWillChange, onSnapHeightChange } = props;
  const { top, bottom } = useSafeAreaInsets();
  const viewportHeight = useStableViewportHeight();
  const heights = computeSnapHeights(viewportHeight);
  const [motion] = useState(() => new SheetMotion(heights, snapTo));
  const [contentHeight, setContentHeight] = useState(0);
  const isLocationSelect = variant === 'location_select';
  // Large letters need more than the plain height.
  const selectHeight = Math.max(
    locationSelectHeight({ viewportHeight, bottomInset: bottom, stage, hasMessage: !!savedPlacesMessage }),
    Math.min(Math.ceil(contentHeight), Math.round(0.6 * viewportHeight)),
  );

  // biome-ignore lint/correctness/useExhaustiveDependencies: the phone drops a value's listeners with the last view that draws it.
  useEffect(() => motion.run(), [motion, isLocationSelect]);
  useEffect(() => {
    motion.setForm({
      heights: computeSnapHeights(viewportHeight),
      fixedHeight: isLocationSelect ? selectHeight : null,
      onHeightChange,
      onSnapWillChange,
      onSnapHeightChange,
    });
  }, [motion, viewportHeight, isLocationSelect, selectHeight, onHeightChange, onSnapWillChange, onSnapHeightChange]);
  useEffect(() => motion.moveTo(snapTo), [motion, snapTo]);
  useEffect(() => {
    if (!isLocationSelect) return;
    onHeightChange?.(selectHeight);
    onSnapHeightChange?.(selectHeight, snapTo);
  }, [isLocationSelect, selectHeight, snapTo, onHeightChange, onSnapHeightChange]);

  if (isLocationSelect) {
    return (
      <View style={[styles.sheet, styles.select, { height: selectHeight }]}>
        <LocationSelect {...props} stage={stage} bottomInset={bottom} onContentHeight={setContentHeight} />
      </View>
    );
  }
  const frame = routePreviewFrame(viewportHeight, { top, bottom });
  const translateY = motion.position.interpolate({
    inputRange: [0, snapOffsets(heights).collapsed],
    outputRange: [0, frame.height - frame.peek],
    extrapolate: 'clamp',
  });
  return (
    <Animated.View style={[styles.sheet, { height: frame.height, transform: [{ translateY }] }]}>
      <SheetHandle motion={motion} heights={heights} />
      <RoutePreview {...props} bottomInset={bottom} />
    </Animated.View>
  );
}

function LocationSelect({
  stage,
  selectingStop,
  confirmDisabled,
  onConfirm,
  locationRecoveryNeedsSettings,
  onLocationRecoveryPress,
  bottomInset,
  onContentHeight,
  ...props
}: HomeBottomSheetProps & {
  stage: 'pickup' | 'destination';
  bottomInset: number;
  onContentHeight: (height: number) => void;
}) {
  const { t } = useLanguagePreference();
  const lacksPickup = stage === 'pickup' && confirmDisabled;
  const confirm =
    stage === 'pickup' ? 'home.confirmPickup' : selectingStop ? 'home.confirmStop' : 'home.confirmDropoff';
  const recover = locationRecoveryNeedsSettings ? 'home.openLocationSettings' : 'home.retryAccurateGps';
  const action = lacksPickup ? onLocationRecoveryPress : confirmDisabled ? undefined : onConfirm;
  return (
    <PassengerLocationSelectSheet
      stage={stage}
      subtitleLines={
        stage === 'pickup' ? [t(lacksPickup ? 'home.locationProofUnavailable' : 'home.moveMapThenConfirm')] : []
      }
      primaryText={t(lacksPickup ? recover : confirm)}
      primaryEnabled={action !== undefined}
      primaryLoading={props.confirmBusy}
      onPrimaryPress={action}
      savedPlacesMessage={props.savedPlacesMessage}
      pickupText={props.pickupText}
      onEditPickup={props.onEditPickup}
      onReservationsPress={props.onReservationsPress}
      onInboxPress={props.onInboxPress}
      onWalletPress={props.onWalletPress}
      onMenuPress={props.onMenuPress}
      inboxUnreadCount={props.inboxUnreadCount}
      bottomInset={bottomInset}
      onContentHeight={onContentHeight}
    />
  );
}

function RoutePreview({
  confirmDisabled,
  onConfirm,
  pricingOptions,
  routeLoading,
  pricingLoading,
  ...inputs
}: HomeBottomSheetProps & { bottomInset: number }) {
  const { t } = useLanguagePreference();
  const loading = routeLoading ? t('home.calculatingRoute') : pricingLoading ? t('home.updatingPrice') : null;
  return (
    <PassengerRoutePreviewSheet
      {...inputs}
      primaryEnabled={!confirmDisabled}
      primaryPressHandler={confirmDisabled ? undefined : onConfirm}
      pricingByRideType={buildPricingByRideType(pricingOptions)}
      loadingRow={loading}
    />
  );
}

/** Dragged or tapped. Only the handle takes a drag, so that the content below scrolls undisturbed. */
function SheetHandle({ motion, heights }: { motion: SheetMotion; heights: SheetLengths }) {
  const { t } = useLanguagePreference();
  const { isOpen, snap } = useStore(motion.place);
  return (
    <PanGestureHandler
      enabled={!isOpen}
      activeOffsetY={[-6, 6]}
      failOffsetX={[-6, 6]}
      onGestureEvent={motion.handleDrag}
      onHandlerStateChange={({ nativeEvent }) => {
        if (nativeEvent.state === State.ACTIVE) motion.startDrag();
        else if (nativeEvent.oldState === State.ACTIVE) motion.endDrag(nativeEvent.velocityY);
      }}
    >
      {/* Only an animated view can take the native event that the handler hands down. */}
      <Animated.View style={styles.handleArea}>
        <Pressable
          accessibilityRole="adjustable"
          aria-label={t('home.bottomSheetHandle')}
          aria-valuemin={heights.collapsed}
          aria-valuemax={heights.expanded}
          aria-valuenow={heights[snap]}
          accessibilityActions={[{ name: 'increment' }, { name: 'decrement' }]}
          onAccessibilityAction={({ nativeEvent }) =>
            motion.moveTo(nativeEvent.actionName === 'increment' ? 'expanded' : 'collapsed')
          }
          onPress={onFirstTap(() => motion.toggle())}
          style={styles.handle}
        >
          <MaterialIcons name="unfold-more" size={18} color={orvaTheme.textSecondary} aria-hidden />
          <View style={styles.bar} />
        </Pressable>
      </Animated.View>
    </PanGestureHandler>
  );
}

const styles = StyleSheet.create({
  sheet: {
    position: 'absolute',
    left: 0,
    right: 0,
    bottom: 0,
    zIndex: 1300,
    borderTopLeftRadius: orvaTheme.radius.xl,
    borderTopRightRadius: orvaTheme.radius.xl,
    borderWidth: 1,
    borderBottomWidth: 0,
    borderColor: 'rgba(145, 160, 178, 0.22)',
    backgroundColor: orvaTheme.canvasElevated,
  },
  select: { overflow: 'hidden' },
  handleArea: { alignSelf: 'center' },
  // 10 points above and below the drawing and 24 beside it belong to the handle.
  handle: { height: 44, flexDirection: 'row', alignItems: 'center', gap: 6, paddingHorizontal: 24 },
  bar: { width: 40, height: 4, borderRadius: 2, backgroundColor: 'rgba(145, 160, 178, 0.7)' },
});
