import { brotliCompressSync } from 'node:zlib';

const INITIAL_WARNING_BYTES = 1_450_000;
const INITIAL_ERROR_BYTES = 1_550_000;
/** A screen's own chunk, without libraries. */
const SCREEN_BYTES = 60_000;
/** After Brotli compression, on top of the initial bundle. */
const PRELOAD_BYTES = 250_000;

const MAIN = 'src/main.ts';
const SHOPPER_ROUTES = 'src/app/root/routes/shopper.routes.ts';
const SHOPPING_PATH = 'src/app/root/routes/shopping-path.ts';
const STAFF_FILES = ['src/app/root/staff.ts', 'src/app/platform/ionic-staff.ts'];

/**
 * Checks the app's bundle against its budgets, and returns messages that say what to change.
 * `stats` is the output of `ng build --stats-json`; `readChunk` returns the content of an output file.
 */
export function checkBundleBudgets(stats, readChunk) {
  const bundle = new Bundle(stats);
  const initial = bundle.chunksFor([MAIN]);
  const styles = Object.keys(stats.outputs).filter(name => /^styles.*\.css$/.test(name));
  const initialBytes = sum([...initial, ...styles].map(chunk => stats.outputs[chunk].bytes));
  const preloaded = bundle
    .chunksFor(bundle.lazyImports(SHOPPING_PATH))
    .filter(chunk => !initial.includes(chunk));
  const preloadBytes = sum(preloaded.map(chunk => brotliCompressSync(readChunk(chunk)).length));
  const errors = [...checkScreens(bundle, initial), ...checkStaffCode(bundle)];
  const warnings = [];

  if (initialBytes > INITIAL_WARNING_BYTES)
    (initialBytes > INITIAL_ERROR_BYTES ? errors : warnings).push(
      `The initial bundle is ${kB(initialBytes)}; the budget is ${kB(INITIAL_WARNING_BYTES)}, and the build fails above ${kB(INITIAL_ERROR_BYTES)}. ` +
        `Move staff-only services from root/services.ts to root/staff.ts, and load rarely ` +
        `used code with import(). Largest parts: ${bundle.describe(initial)}.`,
    );
  if (preloadBytes > PRELOAD_BYTES)
    errors.push(
      `A shopper preloads ${kB(preloadBytes)} compressed; the budget is ${kB(PRELOAD_BYTES)}. Remove a page from ` +
        `${SHOPPING_PATH}, or load a large part with import() or @defer. Largest parts: ${bundle.describe(preloaded)}.`,
    );
  const summary = `Initial bundle: ${kB(initialBytes)} of ${kB(INITIAL_WARNING_BYTES)}. Preloaded for a shopper: ${kB(preloadBytes)} of ${kB(PRELOAD_BYTES)}.`;
  return { summary, warnings, errors };
}

function checkScreens(bundle, initial) {
  return bundle.screens.flatMap(screen => {
    const chunk = bundle.chunkOf(screen);
    if (initial.includes(chunk)) return [];
    const ownFiles = bundle.filesOf(chunk).filter(([file]) => !file.includes('node_modules/'));
    const bytes = sum(ownFiles.map(([, size]) => size));
    return bytes > SCREEN_BYTES
      ? `${screen} is ${kB(bytes)} without libraries; the budget is ${kB(SCREEN_BYTES)}. Load its tabs or dialogs ` +
          `with @defer, or make them screens of their own. Largest files: ${listLargest(ownFiles)}.`
      : [];
  });
}

/** Staff code is `STAFF_FILES` and every screen that the shopper's route table does not list. */
function checkStaffCode(bundle) {
  const shopperScreens = bundle.lazyImports(SHOPPER_ROUTES);
  const isStaffCode = file =>
    STAFF_FILES.includes(file) ||
    (file.startsWith('src/app/pages/admin/') && file.endsWith('.page.ts')) ||
    (bundle.screens.includes(file) && !shopperScreens.includes(file));
  const importers = new Map([MAIN, ...shopperScreens].map(file => [file, undefined]));
  for (const file of bundle.lazyImports(SHOPPING_PATH))
    if (!importers.has(file)) importers.set(file, SHOPPING_PATH);
  for (const file of importers.keys())
    if (!isStaffCode(file))
      for (const imported of bundle.imports(file, 'import-statement'))
        if (!importers.has(imported)) importers.set(imported, file);
  const importChain = file => (importers.get(file) ? `${importChain(importers.get(file))} > ${file}` : file);
  return [...importers.keys()]
    .filter(isStaffCode)
    .map(
      file =>
        `Shoppers would download staff code: ${importChain(file)}. Move what both need into its own file, ` +
        `use \`import type\`, or open the screen by its route. Shopper screens do not belong in pages/admin.`,
    );
}

/** The source files and output chunks of a build. */
class Bundle {
  constructor({ inputs, outputs }) {
    this.inputs = inputs;
    this.outputs = outputs;
    const routeTables = Object.keys(inputs).filter(file => file.endsWith('.routes.ts'));
    this.screens = [...new Set(routeTables.flatMap(table => this.lazyImports(table)))];
  }

  imports(file, kind) {
    return (this.inputs[file]?.imports ?? []).filter(entry => entry.kind === kind).map(({ path }) => path);
  }

  lazyImports(file) {
    if (!this.inputs[file]) throw new Error(`${file} is not in the build. Update tools/bundle-budgets.mjs.`);
    return this.imports(file, 'dynamic-import');
  }

  chunkOf(file) {
    const chunks = Object.keys(this.outputs);
    return (
      chunks.find(chunk => this.outputs[chunk].inputs[file]) ??
      chunks.find(chunk => this.outputs[chunk].entryPoint === file)
    );
  }

  /** Returns the chunks that a browser loads to run these source files. */
  chunksFor(files) {
    const chunks = new Set(files.map(file => this.chunkOf(file)));
    for (const chunk of chunks)
      for (const { path, kind } of this.outputs[chunk].imports)
        if (kind === 'import-statement') chunks.add(path);
    return [...chunks];
  }

  /** Returns [file, bytes] pairs. The stats measure files before the last optimization, so they are scaled to the chunk. */
  filesOf(chunk) {
    const { inputs, bytes } = this.outputs[chunk];
    const total = sum(Object.values(inputs).map(input => input.bytesInOutput)) || 1;
    return Object.entries(inputs).map(([file, input]) => [file, (input.bytesInOutput * bytes) / total]);
  }

  /** Lists the largest libraries and the largest source folders of these chunks. */
  describe(chunks) {
    const [libraries, folders] = [new Map(), new Map()];
    for (const [file, bytes] of chunks.flatMap(chunk => this.filesOf(chunk))) {
      const library = /node_modules\/((@[^/]+\/)?[^/]+)/.exec(file)?.[1];
      const [sizes, name] = library ? [libraries, library] : [folders, file.split('/').slice(0, 4).join('/')];
      sizes.set(name, (sizes.get(name) ?? 0) + bytes);
    }
    return `${listLargest([...libraries])}; ${listLargest([...folders])}`;
  }
}

const listLargest = sizes =>
  sizes
    .toSorted(([, one], [, other]) => other - one)
    .slice(0, 8)
    .map(([name, bytes]) => `${name} ${kB(bytes)}`)
    .join(', ');

const sum = numbers => numbers.reduce((total, number) => total + number, 0);
const kB = bytes => `${Math.round(bytes / 1000)} kB`;
