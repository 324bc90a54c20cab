import { validate, type SchemaPath } from '@angular/forms/signals';

/** A form rule: the list has at most `max` entries. One that was imported with more does not block other edits. */
export function limitEntries(list: SchemaPath<readonly unknown[]>, max: number): void {
  validate(list, ({ value, state }) =>
    value().length > max && state.dirty()
      ? { kind: 'max', max, message: 'ADMIN_KIT.max_entries' }
      : undefined,
  );
}

/** A form rule: the list has at most `max` texts, each with at most `maxLength` characters. */
export function limitTexts(list: SchemaPath<readonly string[]>, max: number, maxLength: number): void {
  limitEntries(list, max);
  validate(list, ({ value }) =>
    value().some(text => text.trim().length > maxLength) ? { kind: 'maxLength', maxLength } : undefined,
  );
}
