import type { ErrorCode } from './protocol.ts';

/** A refusal that people caused and can mend; every other error is a fault and belongs into the log. */
export class ApiError extends Error {
  readonly code: ErrorCode;

  constructor(code: ErrorCode, text: string = code) {
    super(text);
    this.code = code;
  }
}
