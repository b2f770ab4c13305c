import type { Geometry } from 'geojson';
import type { MapPoint } from '../../../platform/map.types';
import type { Translate } from '../../ui_kit/copy/language_from_t';

export type MapVenue = {
  venue_id: string;
  name?: string | null;
  venue_kind?: string | null;
  position?: unknown;
  venue_facts?: unknown;
};

export type MapFeature = { id: string; label: string; kind?: string | null; geometry?: Geometry | null };

export type VisibleArea = { min_lon: number; max_lon: number; min_lat: number; max_lat: number };

export type CommerceMapProps = {
  country: string;
  t: Translate;
  venues: readonly MapVenue[];
  selected?: string | null;
  onSelect?: (venueId: string) => void;
  /** Drawn only when its `source` is "server". */
  route?: unknown;
  destination?: unknown;
  /** Drawn only while its `status` is "CURRENT". */
  courier?: unknown;
  onArea?: (area: VisibleArea) => void;
  marketFeatures?: readonly MapFeature[];
  selectedFeature?: string | null;
  onSelectFeature?: (featureId: string) => void;
  marketRoute?: { state: string; coordinates: MapPoint[] } | null;
  /** Frames the points once for each `viewportBinding`, and then leaves the camera to the person. */
  preserveReadViewport?: boolean;
  viewportBinding?: string;
  guidanceText?: string;
  presentationHeight?: number;
  /** Shows the map even with nothing to centre on. */
  placePicker?: boolean;
};
