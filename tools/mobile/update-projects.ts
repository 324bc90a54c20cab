/** Packs the built app into the projects `android` and `ios`: node tools/mobile/update-projects.ts https://shop.example */
import { execFile } from 'node:child_process';
import { mkdir, rm, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { promisify } from 'node:util';
import { endpoints } from '#domain/cloud/protocol';
import type { FirstVisit } from '#domain/page/first-visit';
import { readAppFiles } from '#backend/api/app-files';
import { applyShop, type SignInAccounts } from './apply-shop.ts';

const SETTINGS_TIMEOUT_MS = 10_000;

/**
 * Updates the projects in a folder with the built app, the shop's values and the installed plugins. It writes only files
 * that git ignores, so an owner's changes to the projects are kept.
 */
export async function updateProjects(folder: string, url: string, accounts: SignInAccounts): Promise<void> {
  await copyApp(url, join(folder, 'dist/mobile'));
  await applyShop(folder, new URL(url).hostname, accounts);
  const env = { ...process.env, NATIVE_PROJECTS: folder };
  for (const platform of ['android', 'ios'])
    await promisify(execFile)(
      process.execPath,
      ['node_modules/@capacitor/cli/bin/capacitor', 'sync', platform],
      {
        env,
      },
    );
}

async function copyApp(url: string, target: string): Promise<void> {
  await rm(target, { recursive: true, force: true });
  const { files } = await readAppFiles('dist/app', url);
  for (const [name, content] of files) {
    await mkdir(dirname(join(target, name)), { recursive: true });
    await writeFile(join(target, name), content);
  }
}

/** Reads the accounts for sign-in from the shop's settings, because an iPhone app has to contain their ids. */
async function readSignInAccounts(url: string): Promise<SignInAccounts> {
  try {
    const response = await fetch(url + endpoints.firstVisit, {
      signal: AbortSignal.timeout(SETTINGS_TIMEOUT_MS),
    });
    return ((await response.json()) as FirstVisit).settings ?? {};
  } catch {
    console.log(
      `${url} does not respond, so the iPhone app is built without sign-in with Google and Facebook.`,
    );
    return {};
  }
}

if (import.meta.main) {
  const url = process.argv[2]!;
  await updateProjects('.', url, await readSignInAccounts(url));
}
