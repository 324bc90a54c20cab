import { isEmailAddress } from '../user/email-address.ts';
import type { FormInput } from './widget.ts';

/** Empty text until the field is filled in, and null after a reset. A file is a data URL. */
export type FormAnswer = string | readonly string[] | null;

const inputTypes: readonly FormInput['type'][] = [
  'text',
  'email',
  'number',
  'date',
  'textarea',
  'select',
  'document',
];

export const isSupportedInput = ({ type }: FormInput): boolean => inputTypes.includes(type);

/** Returns the check that an answer fails, if any. */
export function findFailedCheck(
  { type, required }: FormInput,
  answer: FormAnswer,
): 'required' | 'email' | undefined {
  if (!answer?.length) return required ? 'required' : undefined;
  return type === 'email' && !isEmailAddress(String(answer)) ? 'email' : undefined;
}
