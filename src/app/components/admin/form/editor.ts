import { computed, DestroyRef, ElementRef, inject, signal, type WritableSignal } from '@angular/core';
import { form, submit, type FieldTree, type SchemaFn } from '@angular/forms/signals';
import { ApiError } from '#domain/cloud/api-error';
import type { RecordAt } from '#domain/cloud/document-types';
import type { WithId } from '#domain/cloud/values';
import { Documents } from '#app/platform/cloud/documents';
import { NavController } from '#app/platform/ionic';
import type { LabelKey } from '#app/platform/labels/label-keys';
import { ErrorLog } from '#app/platform/log/error-log';
import type { AppPath } from '#app/platform/navigation/page-navigation';
import { AdminActions } from '../admin-actions.ts';
import { errorLabel } from './field.component.ts';

interface Options<T> {
  /** Every field of the form with its value for a new record. Use null or '', never undefined. */
  defaults: T;
  rules?: SchemaFn<T>;
  /**
   * `changes` holds the edited fields and those that the stored record lacks, `loaded` the value before the edits.
   * Resolves to whether it worked, or to the reason or error why not. Two people can edit the same list, so save lists with
   * `editRows`.
   */
  save: (changes: Partial<T>, value: T, loaded: T) => Promise<boolean | LabelKey | ApiError>;
  /** An empty text leaves it to the page to announce success. */
  savedText?: LabelKey | '';
  failedText?: LabelKey;
  /** The route to go back to after saving, or a function that closes the page. Without it the page stays open. */
  returnTo?: AppPath | (() => unknown);
}

/** A signal form with dirty tracking and the save flow. Create it in a field initializer, then call `load`. */
export class Editor<T extends object> {
  readonly value: WritableSignal<T>;
  readonly form: FieldTree<T>;
  readonly loaded = computed(() => !!this.baseline());
  /** Compares values, so undoing an edit makes the form clean again. */
  readonly dirty = computed(() => this.loaded() && !isEqual(this.value(), this.baseline()));
  readonly saving = computed(() => this.form().submitting());
  /** Why the last save did not go through. `message` is a label key; the other properties are its parameters. */
  readonly error = computed((): { message: LabelKey } | undefined => {
    const outcome = this.outcome();
    if (typeof outcome === 'object') return outcome;
    const errors = outcome === 'invalid' ? this.form().errorSummary() : [];
    const [first] = errors;
    if (!first) return undefined;
    const specific = errors.find(({ message }) => message);
    if (!specific && errors.some(({ kind }) => kind === 'required'))
      return { message: 'SHARED.please_fill_all_the_details' };
    const error = specific ?? first;
    return { ...error, message: errorLabel(error) };
  });

  private readonly baseline = signal<T | undefined>(undefined);
  /** An object if the request failed. */
  private readonly outcome = signal<'invalid' | { message: LabelKey } | undefined>(undefined);
  private stored: Partial<T> = {};

  private readonly actions = inject(AdminActions);
  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);
  private readonly navigation = inject(NavController);
  private readonly options: Options<T>;
  private readonly destroyRef = inject(DestroyRef);
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  constructor(options: Options<T>) {
    this.options = options;
    this.value = signal(options.defaults);
    this.form = form(this.value, options.rules ?? (() => {}));
  }

  /** Fills the form from a stored record, or with the defaults. Ignored while there are unsaved edits. */
  load(record: Partial<T> = {}): void {
    if (this.dirty()) return;
    const entries = Object.entries(this.options.defaults as Record<string, unknown>).map(([key, value]) => [
      key,
      record[key as keyof T] ?? value,
    ]);
    this.stored = record;
    const value = Object.fromEntries(entries) as T;
    this.baseline.set(value);
    this.value.set(value);
    this.form().reset();
    this.outcome.set(undefined);
  }

  /**
   * Fills the form from settings, which exist without ever having been saved. Only edited fields are then stored: the default
   * of a field that the settings lack would undo what a colleague has entered meanwhile.
   */
  loadSettings(settings: Partial<T> = {}): void {
    this.load(settings);
    this.stored = this.baseline()!;
  }

  /**
   * Replaces a record that the previous page has passed with its current version. Browsers keep what was passed when the
   * page is reloaded, so it can be older than the last save.
   */
  async loadCurrent<Path extends string>(
    path: Path,
    toForm: (record: WithId<RecordAt<Path>>) => Partial<T>,
  ): Promise<void> {
    const passed = this.stored;
    const record = await this.errors.guard('editor:loadCurrent', () => this.documents.read(path));
    // After a save, the response can be outdated itself.
    if (record && this.stored === passed) this.load(toForm(record));
  }

  async save(): Promise<void> {
    if (this.saving() || !this.loaded()) return;
    this.outcome.set(undefined);
    await submit(this.form, { action: () => this.write(), onInvalid: () => this.outcome.set('invalid') });
  }

  /** Leaves the page through `returnTo`, e.g. after a delete. */
  async close(): Promise<void> {
    const { returnTo } = this.options;
    await (typeof returnTo === 'string' ? this.navigation.navigateBack(returnTo) : returnTo?.());
  }

  /** Whether the user has left the page. Ionic hides a page that another one covers. */
  private hasLeft(): boolean {
    return this.destroyRef.destroyed || !!this.host.closest('.ion-page-hidden');
  }

  private async write(): Promise<undefined> {
    const value = this.value();
    const changed = (Object.keys(value) as (keyof T)[]).filter(
      key => this.stored[key] === undefined || !isEqual(value[key], this.baseline()![key]),
    );
    const changes = Object.fromEntries(changed.map(key => [key, value[key]])) as Partial<T>;
    const { save, failedText } = this.options;
    const result = await this.errors.guard('editor:save', () => save(changes, value, this.baseline()!));
    if (result !== true) {
      const [reason, error] = result instanceof ApiError ? [failedText, result] : [result || failedText];
      return void this.outcome.set({ message: this.actions.explainFailure(reason, error) });
    }

    this.stored = value;
    this.baseline.set(value);
    this.actions.report(true, this.options.savedText ?? 'SHARED.data_saved');
    // Anything typed while the request was running is still unsaved, so stay.
    if (!this.dirty() && !this.hasLeft()) await this.close();
  }
}

/** Returns the fields of `record` that are also in `changes`, for a save that converts the form's value as a whole. */
export const keepKeysOf = <T extends object>(changes: object, record: T): Partial<T> =>
  Object.fromEntries(Object.entries(record).filter(([key]) => key in changes)) as Partial<T>;

/** Returns the fields of an object that differ from the loaded ones. A merge keeps what others have changed in the rest. */
export const editedFields = <T extends object>(edited: T, loaded: T): Partial<T> =>
  Object.fromEntries(
    Object.entries(edited).filter(([name, value]) => !isEqual(value, loaded[name as keyof T])),
  ) as Partial<T>;

/** Deep equality of plain data. Ignores the symbol keys that signal forms add to array items. */
function isEqual(a: unknown, b: unknown): boolean {
  if (a === b) return true;
  if (!a || !b || typeof a !== 'object' || typeof b !== 'object') return false;
  if (a instanceof Date || b instanceof Date) return a.valueOf() === b.valueOf();
  const keys = new Set([...Object.keys(a), ...Object.keys(b)]) as Set<keyof typeof a>;
  return [...keys].every(key => isEqual(a[key], b[key]));
}
