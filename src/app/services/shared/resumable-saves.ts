import { inject, Service } from '@angular/core';
import type { Stored, Update } from '#domain/cloud/document-types';
import { Documents } from '#app/platform/cloud/documents';
import { Files } from '#app/platform/cloud/files';

/** Saves a document and then uploads its images. After a failure, the next attempt skips the steps that succeeded. */
@Service()
export class ResumableSaves {
  private readonly documents = inject(Documents);
  private readonly files = inject(Files);
  private readonly unfinished = new Map<string, unknown>();

  async run<Path extends string>(
    path: Path,
    steps: (save: ResumableSave<Path>) => Promise<void>,
  ): Promise<void> {
    const save =
      (this.unfinished.get(path) as ResumableSave<Path> | undefined) ??
      new ResumableSave(path, this.documents, this.files);
    this.unfinished.set(path, save);
    await steps(save);
    this.unfinished.delete(path);
  }
}

export class ResumableSave<Path extends string> {
  private readonly path: Path;
  private readonly documents: Documents;
  private readonly files: Files;
  private readonly completed = new Map<string, { input: string; result: unknown }>();
  private isCreated = false;

  constructor(path: Path, documents: Documents, files: Files) {
    this.path = path;
    this.documents = documents;
    this.files = files;
  }

  /** A repeated attempt writes only `fields`, so that `initial` does not overwrite an uploaded image. */
  async create(fields: Stored<Path> & Update<Path>, initial: Stored<Path>): Promise<void> {
    if (this.isCreated) return this.update(fields);
    await this.documents.set(this.path, { ...initial, ...definedFields(fields) });
    this.isCreated = true;
  }

  /** Undefined fields keep their stored value. */
  update(fields: Update<Path>): Promise<void> {
    return this.documents.update(this.path, definedFields(fields));
  }

  async upload(folder: string, dataUrl: string, name = String(Date.now())): Promise<void> {
    await this.once(folder, dataUrl, () => this.files.upload(`${folder}/${name}.png`, dataUrl));
  }

  /** Runs a step, unless it has already succeeded with the same input. */
  async once<Result>(step: string, input: string, run: () => Promise<Result>): Promise<Result> {
    const completed = this.completed.get(step);
    if (completed?.input === input) return completed.result as Result;
    const result = await run();
    this.completed.set(step, { input, result });
    return result;
  }
}

/** The steps that do not depend on the document's type. */
export type ResumableSteps = Pick<ResumableSave<string>, 'once' | 'upload'>;

const definedFields = <Fields extends object>(fields: Fields) =>
  Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== undefined)) as Fields;
