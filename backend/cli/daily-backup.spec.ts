import {
  mkdirSync,
  mkdtempSync,
  readFileSync,
  readdirSync,
  rmSync,
  statSync,
  utimesSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { beforeEach, expect, it, onTestFinished } from 'vitest';
import { backUp, restoreFiles } from './daily-backup.ts';

let folder: string;
let uploads: string;
beforeEach(() => {
  const root = mkdtempSync(join(tmpdir(), 'shop-backup-'));
  onTestFinished(() => rmSync(root, { recursive: true }));
  [folder, uploads] = [join(root, 'backups'), join(root, 'files')];
  for (const path of [folder, join(uploads, 'products'), join(uploads, '.unfinished')])
    mkdirSync(path, { recursive: true });
});

const dayOf = (number: number) => new Date(Date.UTC(2027, 0, number)).toISOString().slice(0, 10);
const picture = (name: string) => join(uploads, 'products', name);
const backUpDay = (
  number: number,
  exportDocuments = async (file: string) => writeFileSync(file, `day ${number}`),
) => {
  const isFilledShop = async (file: string) => readFileSync(file, 'utf8') !== 'empty';
  return backUp({ folder, uploads, exportDocuments, isFilledShop, today: dayOf(number), days: 14 });
};

it('keeps two weeks, each with all files of its day, and stores an unchanged file once', async () => {
  writeFileSync(picture('old'), 'old');
  writeFileSync(join(uploads, '.unfinished', 'upload'), '');
  for (let number = 1; number <= 30; number++) {
    writeFileSync(picture(`new-${number}`), `${number}`);
    rmSync(picture(`new-${number - 2}`), { force: true });
    await backUpDay(number);
  }
  const days = readdirSync(folder).sort();
  expect(days).toEqual(Array.from({ length: 14 }, (_, index) => dayOf(17 + index)));
  expect(statSync(join(folder, dayOf(30), 'files/products%2Fold')).nlink).toBe(14);

  // Each day can be restored without the others.
  for (const day of days) if (day !== dayOf(20)) rmSync(join(folder, day), { recursive: true });
  rmSync(uploads, { recursive: true });
  await restoreFiles(join(folder, dayOf(20)), uploads);
  expect(readdirSync(uploads)).toEqual(['products']);
  const pictures = readdirSync(join(uploads, 'products')).sort();
  expect(pictures.map(name => readFileSync(picture(name), 'utf8'))).toEqual(['19', '20', 'old']);
  expect(readFileSync(join(folder, dayOf(20), 'documents.jsonl.gz'), 'utf8')).toBe('day 20');
});

it('restores files with any name', async () => {
  const names = ['50%2F.txt', 'Café ₹.txt', 'x'.repeat(250)];
  for (const name of names) writeFileSync(picture(name), name);
  await backUpDay(1);
  rmSync(uploads, { recursive: true });
  await restoreFiles(join(folder, dayOf(1)), uploads);
  expect(readdirSync(join(uploads, 'products')).sort()).toEqual([...names].sort());
});

it('keeps the former content of a file that has changed', async () => {
  writeFileSync(picture('logo'), 'one');
  await backUpDay(1);
  rmSync(picture('logo'));
  writeFileSync(picture('logo'), 'two');
  // A day has passed, although the test takes only milliseconds.
  utimesSync(picture('logo'), new Date(), new Date(Date.now() + 24 * 60 * 60_000));
  await backUpDay(2);
  const contents = [1, 2].map(number =>
    readFileSync(join(folder, dayOf(number), 'files/products%2Flogo'), 'utf8'),
  );
  expect(contents).toEqual(['one', 'two']);
});

it('deletes no backup for one that fails, and leaves nothing of it on the disk', async () => {
  for (let number = 1; number <= 14; number++) await backUpDay(number);
  const fail = () => Promise.reject(new Error('No database'));
  for (let number = 15; number <= 40; number++)
    await expect(backUpDay(number, fail)).rejects.toThrow('No database');
  await expect(backUpDay(14, fail)).rejects.toThrow('No database');
  expect(readdirSync(folder).sort()).toEqual(Array.from({ length: 13 }, (_, index) => dayOf(2 + index)));
});

it('fails if the uploaded files cannot be read', async () => {
  rmSync(uploads, { recursive: true });
  writeFileSync(uploads, 'not a folder');
  await expect(backUpDay(1)).rejects.toThrow('ENOTDIR');
  expect(readdirSync(folder)).toEqual([]);
});

it('replaces no backup of a filled shop with one of an empty shop', async () => {
  const exportEmpty = async (file: string) => writeFileSync(file, 'empty');
  await backUpDay(1, exportEmpty);
  await backUpDay(2, exportEmpty);
  await backUpDay(3);
  for (const day of [3, 4]) await expect(backUpDay(day, exportEmpty)).rejects.toThrow('Check DATA_DIR');
  expect(readdirSync(folder).sort()).toEqual([1, 2, 3].map(dayOf));
  expect(readFileSync(join(folder, dayOf(3), 'documents.jsonl.gz'), 'utf8')).toBe('day 3');
});
