import { inject, Service } from '@angular/core';
import type { AnyPath } from '#domain/cloud/document-types';
import { Documents } from '#app/platform/cloud/documents';
import { Files } from '#app/platform/cloud/files';

/** Saves a document and then uploads its images. After a failure, the next attempt skips the steps that succeeded. */
@Service()
export class ResumableSaves {
  private readonly documents = inject(Documents);
  private readonly files = inject(Files);
  private readonly unfinished = new Map<string, ResumableSave>();

  async run(path: string, steps: (save: ResumableSave) => Promise<void>): Promise<void> {
    const save = this.unfinished.get(path) ?? new ResumableSave(path, this.documents, this.files);
    this.unfinished.set(path, save);
    await steps(save);
    this.unfinished.delete(path);
  }
}

export class ResumableSave {
  private readonly path: string;
  private readonly documents: Documents;
  private readonly files: Files;
  private readonly completed = new Map<string, { input: string; result: unknown }>();
  private isCreated = false;

  constructor(path: string, documents: Documents, files: Files) {
    this.path = path;
    this.documents = documents;
    this.files = files;
  }

  /** A repeated attempt writes only `fields`, so that `initial` does not overwrite an uploaded image. */
  async create(fields: object, initial: object): Promise<void> {
    if (this.isCreated) return this.update(fields);
    await this.documents.set(this.path as AnyPath, { ...initial, ...definedFields(fields) });
    this.isCreated = true;
  }

  /** Undefined fields keep their stored value. */
  update(fields: object): Promise<void> {
    return this.documents.update(this.path as AnyPath, definedFields(fields));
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

const definedFields = (fields: object) =>
  Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== undefined));
