import { isDeepStrictEqual } from 'node:util';
import { expect, it } from 'vitest';
import type { AnyPath } from '#domain/cloud/document-types';
import { managerPermissions } from '#domain/user/manager-permissions';
import type { Caller } from '#backend/engine/access/caller';
import { asCaller, callers, managerOf } from '#backend/testing/as-caller';
import { callables } from './functions.ts';
import { rules } from './rules.ts';
import { findFieldSamples, findSample, store } from './testing/demo-documents.ts';
import { uploadRules } from './uploads.ts';

const { guest, shopper, agent, vendor, admin } = callers;
const roles = { guest, shopper, agent, vendor, manager: managerOf(), admin };

/** Names the roles that pass the check, and the permissions with which a manager does. */
async function whoPasses(check: (caller: Caller) => unknown): Promise<string> {
  const passes = (caller: Caller) => (async () => !!(await check(caller)))().catch(() => false);
  const names: string[] = [];
  for (const [name, caller] of Object.entries(roles)) if (await passes(caller)) names.push(name);
  if (names.length === Object.keys(roles).length) return 'anyone';
  if (names.join() === 'shopper,agent,vendor,manager,admin') return 'signed in';
  if (!names.includes('manager') && (await passes(managerOf(...managerPermissions))))
    for (const name of managerPermissions) if (await passes(managerOf(name))) names.push(`\`${name}\``);
  return names.join(', ') || '–';
}

async function documentRow(pattern: string): Promise<string[]> {
  const { path, fields } = findSample(pattern);
  const restore = () => store.transaction(tx => tx.set(path as AnyPath, fields));
  const changes = Object.entries(fields).flatMap<[string, unknown]>(([name, value]) => {
    if (typeof value === 'boolean') return [[name, !value]];
    if (typeof value === 'number') return [[name, value + 1]];
    return typeof value === 'string' ? [[name, `${value}1`]] : [];
  });
  async function canChange(caller: Caller): Promise<boolean> {
    const client = asCaller(store, caller);
    await client.update(path, {});
    for (const [name, value] of changes) {
      if (
        !(await client.update(path, { [name]: value }).then(
          () => true,
          () => false,
        ))
      )
        continue;
      // A rule can accept a write and keep the stored value.
      const isChanged = isDeepStrictEqual((await store.readFields(path))?.[name], value);
      await restore();
      if (isChanged) return true;
    }
    return false;
  }
  await restore();
  return [
    pattern,
    await whoPasses(caller => asCaller(store, caller).read(path)),
    changes.length ? await whoPasses(canChange) : 'not tried',
    await whoPasses(caller =>
      asCaller(store, caller)
        .delete(path)
        .then(restore)
        .then(() => true),
    ),
  ];
}

/** Names the fields by which roles find a document that they cannot read by its path, such as a parcel's order. */
async function lookupRows(pattern: string): Promise<string[][]> {
  const rows: string[][] = [];
  for (const { name, value, path } of findFieldSamples(pattern)) {
    if (!['string', 'number', 'boolean'].includes(typeof value)) continue;
    const slash = path.lastIndexOf('/');
    const isFound = async (caller: Caller) => {
      const client = asCaller(store, caller);
      if (await client.read(path).catch(() => undefined)) return false;
      const found = await client.list(path.slice(0, slash), { where: [[name, '==', value as string]] });
      return found.some(({ id }) => id === path.slice(slash + 1));
    };
    const finders = await whoPasses(isFound);
    if (finders !== '–') rows.push([`${pattern}\` by its \`${name}`, finders]);
  }
  return rows;
}

/** An upload path's `{id}` is that of one of these. */
const uploadTargets = [
  'products',
  'orders',
  'offers',
  'feedbacks',
  'services',
  'serviceRequests',
  'features/banners/images',
].map(collection => findSample(`${collection}/{id}`).path.split('/').at(-1)!);

async function uploadRow(rule: (typeof uploadRules)[number]): Promise<string[]> {
  const paths = uploadTargets.map(id => rule.pattern.replace('{id}', id).replaceAll(/\{\w+\}/g, 'other'));
  const isAllowed = async (caller: Caller) =>
    (await Promise.all(paths.map(async path => rule.allow(caller, rule.matchPath(path)!, store)))).includes(
      true,
    );
  // The upload route rejects guests before it looks for a rule.
  return [rule.pattern, await whoPasses(caller => caller.uid && isAllowed(caller))];
}

const table = (header: string[], rows: string[][]) =>
  [header, header.map(() => '---'), ...rows.map(([name, ...cells]) => [`\`${name}\``, ...cells]).sort()]
    .map(cells => `| ${cells.join(' | ')} |`)
    .join('\n');

it('grants each role exactly the access that docs/access.md lists', async () => {
  const documents: string[][] = [];
  const lookups: string[][] = [];
  for (const pattern of Object.keys(rules)) {
    documents.push(await documentRow(pattern));
    lookups.push(...(await lookupRows(pattern)));
  }
  await store.transaction(tx => tx.set(`products/${uploadTargets[0]}/options/other`, {}));
  const uploads = await Promise.all(uploadRules.map(uploadRow));
  const functions = await Promise.all(
    Object.values(callables).map(async ({ name, allow }) => [name, await whoPasses(allow)]),
  );

  await expect(`# Who may do what

These tables show what each role may do with data that is **not its own**. A name such as \`admin-orders\` stands for a manager with that permission. What users may do with their own documents, and which fields they see and change, is in each module's rules and tests. A path that is not listed is closed to every client.

\`backend/registry/role-tables.spec.ts\` tries every rule on the demo data and fails if the result differs from this file. After an intended change, run it with \`npx vitest run role-tables --update\` and review the difference.

## Managers' permissions

${managerPermissions.map(name => `\`${name}\``).join(', ')}

## Documents

"Change" means that the role can change at least one text, number or switch of a demo document to a similar value. It is not tried where the demo has no such field.

${table(['Path', 'Read', 'Change', 'Delete'], documents)}

## Lookups

Documents that a role cannot read by their path, but finds by the exact value of a field. The rules say which fields it then sees.

${table(['Document', 'Find'], lookups)}

## Uploads

${table(['Path', 'Upload'], uploads)}

## Functions

A function also checks that its caller may act on the order or other record that it is given.

${table(['Function', 'Call'], functions)}
`).toMatchFileSnapshot('../../docs/access.md');
}, 300_000);
