import type { GeocodingAnswer } from '#domain/places/geocoding';
import type { Places } from './places.ts';

/** A maps account, or any service that answers in the same form at another address. */
export interface GeocoderAccount {
  url: string;
  key: string;
}

export function geocoder({ url, key }: GeocoderAccount): Places {
  const ask = async (question: Record<string, string>): Promise<GeocodingAnswer> => {
    const answer = await fetch(`${url}?${new URLSearchParams({ ...question, key })}`, {
      signal: AbortSignal.timeout(8_000),
    });
    return (await answer.json()) as GeocodingAnswer;
  };
  return {
    find: address => ask({ address }),
    at: ({ lat, lng }) => ask({ latlng: `${lat},${lng}` }),
  };
}
