import type { GeocodingResponse } from '#domain/places/geocoding';

/** Screens read `status`, so a service that fails answers in that form too. */
export async function geocodeSafely(asking: Promise<GeocodingResponse>): Promise<GeocodingResponse> {
  try {
    return await asking;
  } catch (error) {
    console.error('The maps service failed:', error);
    return { status: 'UNKNOWN_ERROR', results: [] };
  }
}
