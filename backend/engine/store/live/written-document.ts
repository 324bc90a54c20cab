import type { CommittedWrite } from '../events.ts';
import { parseFields, type Fields } from '../serialization.ts';
import type { AuthorizedQuery } from './live-query.ts';

/** A committed write that live queries are compared with. Parses and projects the document once for all of them. */
export class WrittenDocument {
  readonly collection: string;
  readonly id: string;
  /** JSON text; undefined for a deleted document. */
  readonly data: string | undefined;
  readonly version: number;
  /** Numbers the writes in the order in which this process learned of them. */
  readonly position: number;
  private parsedFields?: Fields;
  private readonly projections = new Map<string, string | undefined>();

  constructor({ collection, id, data, version }: CommittedWrite, position: number) {
    this.collection = collection;
    this.id = id;
    this.data = data;
    this.version = version;
    this.position = position;
  }

  get fields(): Fields {
    return (this.parsedFields ??= this.data === undefined ? {} : parseFields(this.data));
  }

  /** Returns the document's JSON as subscribers with this view see it, or undefined if they cannot see it. */
  projectFor({ view, project }: AuthorizedQuery): string | undefined {
    if (this.data === undefined) return undefined;
    if (!this.projections.has(view)) this.projections.set(view, project(this.id, this.data));
    return this.projections.get(view);
  }
}
