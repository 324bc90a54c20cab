import type { ErrorCode } from './protocol.ts';

/** An expected error that the caller caused and can fix. Any other error is unexpected and should be logged. */
export class ApiError extends Error {
  readonly code: ErrorCode;

  constructor(code: ErrorCode, message: string = code) {
    super(message);
    this.code = code;
  }
}
