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

const maxAnswerLengths: Partial<Record<FormInput['type'], number>> = {
  text: 1000,
  email: 1000,
  number: 1000,
  textarea: 5000,
};

/** The longest text that a field accepts. */
export const maxAnswerLength = ({ type }: Pick<FormInput, 'type'>): number =>
  maxAnswerLengths[type] ?? Infinity;

/** Returns the check that an answer fails, if any. */
export function findFailedCheck(
  { type, required }: FormInput,
  answer: FormAnswer,
): 'required' | 'length' | 'email' | undefined {
  if (!answer?.length) return required ? 'required' : undefined;
  if (answer.length > maxAnswerLength({ type })) return 'length';
  return type === 'email' && !isEmailAddress(String(answer)) ? 'email' : undefined;
}

/** Whether the answers are complete, valid and short enough, and all belong to fields of the form. */
export function isValidFormData(inputs: readonly FormInput[], formData: object): boolean {
  const answers = new Map<string, unknown>(Object.entries(formData));
  const fields = inputs.filter(isSupportedInput);
  const isValid = (field: FormInput) => {
    const answer = answers.get(field.name) ?? null;
    return isFormAnswer(answer) && !findFailedCheck(field, answer);
  };
  const names = new Set(fields.map(({ name }) => name));
  return [...answers.keys()].every(name => names.has(name)) && fields.every(isValid);
}

const isFormAnswer = (value: unknown): value is FormAnswer =>
  value === null ||
  typeof value === 'string' ||
  (Array.isArray(value) && value.every(choice => typeof choice === 'string'));
