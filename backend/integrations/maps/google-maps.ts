import type { GeocodingResponse, LatLng } from '#domain/places/geocoding';
import type { MapsProvider } from './maps.ts';

/** A Google Maps account, or a compatible service at other URLs. */
export interface GoogleMapsConfig {
  url: string;
  distancesUrl: string;
  directionsUrl: string;
  placesUrl: string;
  key: string;
}

/**
 * The elements of a route matrix, in any order. Indexes and distances of zero are left out, and so is the condition of an
 * element that the service could not calculate.
 */
type RouteMatrixResponse = readonly {
  destinationIndex?: number;
  condition?: 'ROUTE_EXISTS' | 'ROUTE_NOT_FOUND';
  distanceMeters?: number;
}[];

interface ApiLatLng {
  latitude: number;
  longitude: number;
}

/** The Routes and Places APIs omit fields that are empty or zero. */
interface RoutesResponse {
  routes?: readonly {
    distanceMeters?: number;
    /** Seconds with a suffix: "165s". */
    duration?: string;
    polyline: { geoJsonLinestring: { coordinates: readonly [lng: number, lat: number][] } };
  }[];
}

interface AutocompleteResponse {
  suggestions?: readonly {
    placePrediction: {
      placeId: string;
      structuredFormat: { mainText: { text: string }; secondaryText?: { text: string } };
    };
  }[];
}

const REQUEST_TIMEOUT_MS = 8_000;

/** The API accepts up to 50 addresses in one request. */
const MAX_DESTINATIONS_PER_REQUEST = 25;

const toWaypoint = ({ lat, lng }: LatLng) => ({ location: { latLng: { latitude: lat, longitude: lng } } });

export function createGoogleMaps(config: GoogleMapsConfig): MapsProvider {
  const { url, distancesUrl, directionsUrl, placesUrl, key } = config;
  const getJson = async <Body>(url: string, params: Record<string, string>): Promise<Body> => {
    const response = await fetch(`${url}?${new URLSearchParams({ ...params, key }).toString()}`, {
      signal: AbortSignal.timeout(REQUEST_TIMEOUT_MS),
    });
    return (await response.json()) as Body;
  };
  const formatLatLng = ({ lat, lng }: LatLng) => `${lat},${lng}`;
  return {
    geocode: address => getJson<GeocodingResponse>(url, { address }),
    reverseGeocode: position => getJson<GeocodingResponse>(url, { latlng: formatLatLng(position) }),
    distances: async (from, to) => {
      const batches = Array.from(
        { length: Math.ceil(to.length / MAX_DESTINATIONS_PER_REQUEST) },
        (_, batch) =>
          to.slice(batch * MAX_DESTINATIONS_PER_REQUEST, (batch + 1) * MAX_DESTINATIONS_PER_REQUEST),
      );
      return (await Promise.all(batches.map(batch => fetchDistances(from, batch)))).flat();
    },
    directions: async (from, to) => {
      const { routes } = await fetchFields<RoutesResponse>(
        directionsUrl,
        'routes.distanceMeters,routes.duration,routes.polyline',
        {
          origin: toWaypoint(from),
          destination: toWaypoint(to),
          travelMode: 'DRIVE',
          polylineEncoding: 'GEO_JSON_LINESTRING',
        },
      );
      if (!routes?.[0]) return undefined;
      const { distanceMeters = 0, duration = '0s', polyline } = routes[0];
      const path = polyline.geoJsonLinestring.coordinates.map(([lng, lat]) => ({ lat, lng }));
      return { path, distanceMeters, durationSeconds: parseFloat(duration) };
    },
    suggestPlaces: async input => {
      const { suggestions = [] } = await fetchFields<AutocompleteResponse>(
        `${placesUrl}:autocomplete`,
        'suggestions.placePrediction.placeId,suggestions.placePrediction.structuredFormat',
        { input },
      );
      return suggestions.map(({ placePrediction: { placeId, structuredFormat } }) => ({
        placeId,
        name: structuredFormat.mainText.text,
        description: structuredFormat.secondaryText?.text ?? '',
      }));
    },
    placePosition: async placeId => {
      const { location } = await fetchFields<{ location?: ApiLatLng }>(
        `${placesUrl}/${encodeURIComponent(placeId)}`,
        'location',
      );
      return location && { lat: location.latitude, lng: location.longitude };
    },
  };

  /** Calls the Routes or Places API, which return and charge for only the fields in `fieldMask`. */
  async function fetchFields<Body>(url: string, fieldMask: string, body?: object): Promise<Body> {
    const response = await fetch(url, {
      method: body ? 'POST' : 'GET',
      headers: { 'Content-Type': 'application/json', 'X-Goog-Api-Key': key, 'X-Goog-FieldMask': fieldMask },
      body: body && JSON.stringify(body),
      signal: AbortSignal.timeout(REQUEST_TIMEOUT_MS),
    });
    if (!response.ok) throw new Error(`Maps request failed with status ${response.status}`);
    return (await response.json()) as Body;
  }

  async function fetchDistances(from: LatLng, to: readonly LatLng[]) {
    const elements = await fetchFields<RouteMatrixResponse>(
      distancesUrl,
      'destinationIndex,condition,distanceMeters',
      {
        origins: [{ waypoint: toWaypoint(from) }],
        destinations: to.map(position => ({ waypoint: toWaypoint(position) })),
        travelMode: 'DRIVE',
      },
    );
    if (!elements.some(({ condition }) => condition))
      throw new Error('The maps service has sent no distance');
    return to.map((_, index) => {
      const element = elements.find(({ destinationIndex = 0 }) => destinationIndex === index);
      return element?.condition === 'ROUTE_EXISTS' ? (element.distanceMeters ?? 0) : undefined;
    });
  }
}
