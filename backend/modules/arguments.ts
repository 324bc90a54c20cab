import { z } from 'zod';
import { ApiError } from '#domain/cloud/api-error';
import { INVALID_ARGUMENT } from '#domain/cloud/protocol';

/** A string from a client, with the default length limit. */
export const textSchema = z.string().max(500);

/** A document id that is safe to put into a path. */
export const idSchema = z.string().regex(/^[\w-]{1,128}$/);

export const isId = (value: unknown): boolean => idSchema.safeParse(value).success;

/** Coordinates. Other keys are stripped. */
export const positionSchema = z.object({
  lat: z.number().min(-90).max(90),
  lng: z.number().min(-180).max(180),
});

/** Validates a value sent by a client. Throws an `invalid` ApiError that names the first offending field. */
export function parseArgument<Schema extends z.ZodType>(schema: Schema, value: unknown): z.output<Schema> {
  const result = schema.safeParse(value);
  if (result.success) return result.data;
  const { path, message } = result.error.issues[0]!;
  const field = path.length ? ` ${path.join('.')}` : '';
  throw new ApiError('invalid', `${INVALID_ARGUMENT}${field}: ${message}`);
}
