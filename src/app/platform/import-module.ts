const recovered = new Map<string, Promise<unknown>>();
let attempts = 0;

/** The address of the script in the error of a failed `import()`. Not every browser names it. */
export const findFailedScript = (error: unknown): string | undefined =>
  /imported module: (https?:[^?\s]+)/.exec(String(error))?.[1];

/**
 * Loads a part of the app that is downloaded on first use. Chromium remembers a failed download, and does not repeat it until
 * the page is loaded again. So the next attempt needs another address.
 */
export async function importModule<Module>(load: () => Promise<Module>): Promise<Module> {
  try {
    return await load();
  } catch (error) {
    const script = findFailedScript(error);
    if (!script) throw error;
    return importAgain(script) as Promise<Module>;
  }
}

/** Loads a script from another address. Later calls get the same module, because two copies would each have their own services. */
export function importAgain(script: string): Promise<unknown> {
  const module = recovered.get(script) ?? import(/* @vite-ignore */ `${script}?attempt=${++attempts}`);
  recovered.set(script, module);
  module.catch(() => recovered.delete(script));
  return module;
}
