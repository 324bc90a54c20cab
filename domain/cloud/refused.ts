import type { RefusalCode } from './protocol.ts';

/** A refusal that people caused and can mend; every other error is a fault and belongs into the log. */
export class Refused extends Error {
  readonly code: RefusalCode;

  constructor(code: RefusalCode, text: string = code) {
    super(text);
    this.code = code;
  }
}
