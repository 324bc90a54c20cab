import { Refused } from '#domain/cloud/refused';

/** What a client learns of an error. Faults are logged here, since nobody else hears of them. */
export function refusalFrom(error: unknown, during: string): Refused {
  if (error instanceof Refused) {
    if (error.cause) console.error(`${during}: ${error.message}. ${error.cause}`);
    return error;
  }
  // A number without end, or records within records without end.
  if (error instanceof RangeError) return new Refused('invalid', error.message);
  // "program limit exceeded": the value of a field that lists are ordered by is too long for an index.
  if ((error as { code?: string }).code === '54000') return new Refused('too-large', 'A field is too long');
  console.error(`${during}:`, error);
  return new Refused('internal', 'Something went wrong');
}
