import { ApiError } from '#domain/cloud/api-error';

/** What a client learns of an error. Faults are logged here, since nobody else hears of them. */
export function toApiError(error: unknown, during: string): ApiError {
  if (error instanceof ApiError) {
    if (error.cause) console.error(`${during}: ${error.message}. ${error.cause}`);
    return error;
  }
  // A number without end, or records within records without end.
  if (error instanceof RangeError) return new ApiError('invalid', error.message);
  // "program limit exceeded": the value of a field that lists are ordered by is too long for an index.
  if ((error as { code?: string }).code === '54000') return new ApiError('too-large', 'A field is too long');
  console.error(`${during}:`, error);
  return new ApiError('internal', 'Something went wrong');
}
