import { ApiError } from '#domain/cloud/api-error';
import { logger } from './logger.ts';

/** Converts any error to one that is safe to send to a client. Logs unexpected errors and causes, which it hides. */
export function toApiError(error: unknown, operation: string): ApiError {
  if (error instanceof ApiError) {
    if (error.cause) logger.error(`${operation}: ${error.message}.`, describeCause(error.cause));
    return error;
  }
  // "program limit exceeded": the value of an indexed field is too long.
  if ((error as { code?: string } | undefined)?.code === '54000')
    return new ApiError('too-large', 'A field is too long');
  logger.error(`${operation}:`, error);
  return new ApiError('internal', 'Something went wrong');
}

/** An error cause is logged on one line, without its stack trace. */
const describeCause = (cause: unknown) => (cause instanceof Error ? String(cause) : cause);
