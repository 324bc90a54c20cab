import { ApiError } from '#domain/cloud/api-error';

/** The request was sent, but its response was lost: the server may have carried it out. */
export class UnansweredError extends ApiError {
  constructor() {
    super('unavailable');
  }
}
