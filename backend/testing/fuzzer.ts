import type { z } from 'zod';

/** Values that commonly break code which trusts its input. */
const hostileValues: readonly unknown[] = [
  ...[null, true, false, 0, -1, 0.5, 1e21, -1e308, 2 ** 31],
  ...['', ' ', '0', '..', 'a/b', '/', '\0', '\ud83d', "'", '%', '\\', '$id', 'x'.repeat(3000)],
  ...['__proto__', 'constructor', 'constructor.caller', 'toString'],
  ...[[], [null], [[]], [{}], ['a', 1], {}, { toString: 0 }, { length: 1e9 }, { id: {} }],
  ...[
    { $time: 1e20 },
    { $time: 0 },
    { $increment: 1e308 },
    { $add: [{}] },
    { $edit: { key: ['id'], edits: [[null, {}]] } },
    { $delete: true },
    { $now: 1 },
  ],
];

/** The parts of a zod schema's definition that describe its structure. */
interface SchemaDefinition {
  type: string;
  shape?: Record<string, z.ZodType>;
  options?: z.ZodType[];
  entries?: Record<string, unknown>;
  values?: unknown[];
  element?: z.ZodType;
  innerType?: z.ZodType;
  in?: z.ZodType;
  out?: z.ZodType;
}

/** Generates test input. The same seed gives the same sequence, so a failure can be reproduced. */
export class Fuzzer {
  private state: number;
  private readonly knownValues: ReadonlyMap<string, readonly unknown[]>;

  /** `knownValues` are realistic values by field name, which get a request past its lookups. */
  constructor(seed: string, knownValues: ReadonlyMap<string, readonly unknown[]>) {
    this.state = [...seed].reduce((hash, character) => (hash * 31 + character.charCodeAt(0)) >>> 0, 1);
    this.knownValues = knownValues;
  }

  pick<T>(items: readonly T[]): T {
    return items[Math.floor(this.next() * items.length)]!;
  }

  hostile(): unknown {
    return this.pick(hostileValues);
  }

  /** Returns a copy in which one value, at any depth, is hostile or missing. */
  mutate(value: unknown): unknown {
    const keys = typeof value === 'object' && value && !(value instanceof Date) ? Object.keys(value) : [];
    if (!keys.length || this.next() < 0.1) return this.next() < 0.15 ? undefined : this.hostile();
    const key = this.pick(keys);
    const copy = (Array.isArray(value) ? [...(value as unknown[])] : { ...(value as object) }) as Record<
      string,
      unknown
    >;
    copy[key] = this.mutate(copy[key]);
    return copy;
  }

  /** Returns a value that the schema accepts, if a few attempts find one. */
  generate(schema: z.ZodType, name = ''): unknown {
    let value: unknown;
    for (let attempt = 0; attempt < 20; attempt++) {
      value = this.generateCandidate(schema, name);
      if (schema.safeParse(value).success) break;
    }
    return value;
  }

  private generateCandidate(schema: z.ZodType, name: string): unknown {
    const { type, shape, options, entries, values, element, innerType, ...pipe } =
      schema.def as SchemaDefinition;
    if (shape)
      return Object.fromEntries(
        Object.entries(shape).map(([key, field]) => [key, this.generate(field, key)]),
      );
    if (options) return this.generateCandidate(this.pick(options), name);
    if (entries ?? values) return this.pick(values ?? Object.values(entries!));
    if (element) return Array.from({ length: this.pick([0, 1, 1, 2]) }, () => this.generate(element, name));
    if (innerType) return this.next() < 0.15 ? undefined : this.generateCandidate(innerType, name);
    if (pipe.in && pipe.out)
      return this.generateCandidate(pipe.in.def.type === 'custom' ? pipe.out : pipe.in, name);
    if (this.next() < 0.25) return this.hostile();
    const known = this.knownValues.get(name) ?? (/id$/i.test(name) ? this.knownValues.get('id') : undefined);
    if (known && this.next() < 0.8) return this.pick(known);
    return type === 'number'
      ? this.pick([1, 2, 10, 76.2, 500])
      : this.pick(['tea', '682001', 'a1B2c3D4e5F6g7H8i9J0']);
  }

  /** A linear congruential generator, from 0 up to 1. */
  private next(): number {
    this.state = (Math.imul(this.state, 1664525) + 1013904223) >>> 0;
    return this.state / 2 ** 32;
  }
}
