import { logger } from '#backend/lib/logger';
import { ApiError } from '#domain/cloud/api-error';
import type { GeocodingResponse } from '#domain/places/geocoding';

/** Turns a failed maps request into an `UNKNOWN_ERROR` response, because screens only check `status`. */
export async function geocodeSafely(request: Promise<GeocodingResponse>): Promise<GeocodingResponse> {
  try {
    return await request;
  } catch (error) {
    if (error instanceof ApiError) throw error;
    logger.error('The maps service failed:', error);
    return { status: 'UNKNOWN_ERROR', results: [] };
  }
}
