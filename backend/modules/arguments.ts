import { ApiError } from '#domain/cloud/api-error';

/*
 * Arguments come from phones and may be anything.
 */

export function text(value: unknown, longest = 500): string {
  if (typeof value === 'string' && value.length <= longest) return value;
  throw new ApiError('invalid', 'A text was expected');
}

export function texts(value: unknown, most = 100): readonly string[] {
  if (Array.isArray(value) && value.length <= most) return value.map(item => text(item));
  throw new ApiError('invalid', 'A list of texts was expected');
}

export function number(value: unknown): number {
  if (typeof value === 'number' && Number.isFinite(value)) return value;
  throw new ApiError('invalid', 'A number was expected');
}

export function record(value: unknown): Readonly<Record<string, unknown>> {
  if (typeof value === 'object' && value !== null && !Array.isArray(value))
    return value as Record<string, unknown>;
  throw new ApiError('invalid', 'A record was expected');
}
