import type { Query } from './query.ts';
import type { FieldOp } from './values.ts';

/**
 * The type of every document by its path pattern, such as 'orders/{id}'. The document store and its client know no
 * document: `domain/records.ts` and `backend/records.ts` add them to this interface.
 */
// eslint-disable-next-line @typescript-eslint/no-empty-object-type
export interface Records {}

/**
 * The record at a path: an `Order` for `orders/${id}`. A path in a variable needs `as const`, or its record has unknown
 * fields and cannot be written.
 */
export type RecordAt<Path extends string> = string extends Segments<Path>[0]
  ? Record<string, unknown>
  : RecordWith<Segments<Path>>;

/** The records in a collection: `Order` for 'orders'. */
export type RecordIn<Collection extends string> = RecordAt<`${Collection}/${string}`>;

/** A query on a collection's own fields. */
export type QueryOn<Collection extends string> = Query<FieldPath<RecordIn<Collection>>>;

/** For generic code, such as the command line: any fields can be written to `path as AnyPath`. */
export type AnyPath = `${string}/${string}`;

/** What can be written to a path: the record's fields, or operations on them. */
export type Stored<Path extends string> = string extends Path
  ? PathNeedsAsConst
  : AnyPath extends Path
    ? // eslint-disable-next-line @typescript-eslint/no-explicit-any -- `unknown` would reject interfaces
      Record<string, any>
    : WithOperations<RecordAt<Path>>;

/** What can be merged into a path. The fields that are missing in it, or in a nested object, keep their values. */
export type Merged<Path extends string> = string extends Path
  ? PathNeedsAsConst
  : AnyPath extends Path
    ? // eslint-disable-next-line @typescript-eslint/no-explicit-any -- `unknown` would reject interfaces
      Record<string, any>
    : { [Name in keyof RecordAt<Path>]?: PartOf<RecordAt<Path>[Name]> | FieldOp };

/** What can be updated at a path. Nested fields have a dotted path: 'payment.mode'. */
export type Update<Path extends string> = string extends Path
  ? PathNeedsAsConst
  : AnyPath extends Path
    ? // eslint-disable-next-line @typescript-eslint/no-explicit-any -- `unknown` would reject interfaces
      Record<string, any>
    : { [Field in FieldPath<RecordAt<Path>>]?: FieldAt<RecordAt<Path>, Field> | FieldOp };

/** The paths of a pattern: `orders/${string}` for 'orders/{id}'. */
export type PathOf<Pattern extends string> = Pattern extends `${infer Start}{${string}}${infer Rest}`
  ? `${Start}${string}${PathOf<Rest>}`
  : Pattern;

/** The fields of a record, and those of its nested objects by dotted path. */
export type FieldPath<T> = T extends string | number | boolean | Date | readonly unknown[]
  ? never
  : { [Name in keyof T & string]-?: Name | `${Name}.${NestedField<NonNullable<T[Name]>>}` }[keyof T & string];

/** Any entry of a dictionary could be a field, so these are not listed. */
type NestedField<T> = string extends keyof T ? never : FieldPath<T>;

type FieldAt<T, Field extends string> = T extends unknown
  ? Field extends keyof T
    ? T[Field]
    : Field extends `${infer Name extends keyof T & string}.${infer Rest}`
      ? FieldAt<NonNullable<T[Name]>, Rest>
      : never
  : never;

type PartOf<T> = T extends readonly unknown[] | Date ? T : T extends object ? Partial<T> : T;

type WithOperations<T> = { [Name in keyof T]?: T[Name] | FieldOp };

type RecordWith<PathSegments> =
  PathSegments extends Segments<PathOf<keyof Records>>
    ? {
        [Pattern in keyof Records]: PathSegments extends Segments<PathOf<Pattern>> ? Records[Pattern] : never;
      }[keyof Records]
    : PathIsNotInRecords;

/** ['orders', string] for `orders/${string}`. */
type Segments<Path extends string> = Path extends `${infer First}/${infer Rest}`
  ? [First, ...Segments<Rest>]
  : [Path];

/** These two never exist: their names explain the compiler's messages. */
interface PathIsNotInRecords {
  readonly never?: undefined;
}
interface PathNeedsAsConst {
  readonly never: undefined;
}
