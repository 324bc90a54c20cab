import type { GeocodingResponse, LatLng } from '#domain/places/geocoding';
import type { MapsProvider } from './maps.ts';

/** A Google Maps account, or a compatible service at other URLs. */
export interface GoogleMapsConfig {
  url: string;
  distancesUrl: string;
  key: string;
}

/** A distance matrix: one row per origin, with one element per destination. */
interface DistanceMatrixResponse {
  status: string;
  rows: readonly { elements: readonly { status: string; distance?: { value: number } }[] }[];
}

/** The API's limit for one distance matrix request. */
const MAX_DESTINATIONS_PER_REQUEST = 25;

export function createGoogleMaps({ url, distancesUrl, key }: GoogleMapsConfig): MapsProvider {
  const getJson = async <Body>(url: string, params: Record<string, string>): Promise<Body> => {
    const response = await fetch(`${url}?${new URLSearchParams({ ...params, key }).toString()}`, {
      signal: AbortSignal.timeout(8_000),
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
  };

  async function fetchDistances(from: LatLng, to: readonly LatLng[]) {
    const { status, rows } = await getJson<DistanceMatrixResponse>(distancesUrl, {
      mode: 'driving',
      origins: formatLatLng(from),
      destinations: to.map(formatLatLng).join('|'),
    });
    if (status !== 'OK') throw new Error(`Distance matrix request failed with status ${status}`);
    return to.map((_, index) => rows[0]?.elements[index]?.distance?.value);
  }
}
