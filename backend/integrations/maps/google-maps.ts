import type { GeocodingResponse, LatLng } from '#domain/places/geocoding';
import type { MapsProvider } from './maps.ts';

/** A maps account, or any service that answers in the same form at another address. */
export interface GoogleMapsConfig {
  url: string;
  distancesUrl: string;
  key: string;
}

/** In the maps service's own form: a row for each origin, with an element for each destination. */
interface DistancesAnswer {
  status: string;
  rows: readonly { elements: readonly { status: string; distance?: { value: number } }[] }[];
}

/** The service measures no more ways for one request. */
const mostAtOnce = 25;

export function createGoogleMaps({ url, distancesUrl, key }: GoogleMapsConfig): MapsProvider {
  const ask = async <Answer>(url: string, question: Record<string, string>): Promise<Answer> => {
    const answer = await fetch(`${url}?${new URLSearchParams({ ...question, key })}`, {
      signal: AbortSignal.timeout(8_000),
    });
    return (await answer.json()) as Answer;
  };
  const inText = ({ lat, lng }: LatLng) => `${lat},${lng}`;
  return {
    geocode: address => ask<GeocodingResponse>(url, { address }),
    reverseGeocode: position => ask<GeocodingResponse>(url, { latlng: inText(position) }),
    distances: async (from, to) => {
      const groups = Array.from({ length: Math.ceil(to.length / mostAtOnce) }, (_, group) =>
        to.slice(group * mostAtOnce, (group + 1) * mostAtOnce),
      );
      return (await Promise.all(groups.map(group => measure(from, group)))).flat();
    },
  };

  async function measure(from: LatLng, to: readonly LatLng[]) {
    const { status, rows } = await ask<DistancesAnswer>(distancesUrl, {
      mode: 'driving',
      origins: inText(from),
      destinations: to.map(inText).join('|'),
    });
    if (status !== 'OK') throw new Error(`The maps service answered ${status}`);
    return to.map((_, place) => rows[0]?.elements[place]?.distance?.value);
  }
}
