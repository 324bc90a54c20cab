import { readFileSync } from 'node:fs';

type RouteTableName = 'shopper' | 'admin' | 'delivery' | 'vendor';

export interface ScreenRoute {
  path: string;
  url: string;
  /** The page's source file. */
  file: string;
  /** The page's element name. */
  selector: string;
}

/** Reads a route table from its source, because importing it would need the Angular compiler. */
export function readRouteTable(name: RouteTableName): ScreenRoute[] {
  const source = readFileSync(`src/app/root/routes/${name}.routes.ts`, 'utf8');
  const tables = source.matchAll(/^export const \w+(Tabs|Pages)(?:: [^\n]+)? = \{\n(.*?)^\}/gms);
  return [...tables].flatMap(([, kind, table]) =>
    table!
      .split(/^ {2}(?='?[a-z])/m)
      .slice(1)
      .map(entry => {
        const path = /^'?(.+?)'?: /.exec(entry)![1]!;
        // A page that is not lazy is imported at the top of the file.
        const module = /'#app\/(pages\/.+?)'/.exec(entry) ?? /from '#app\/(pages\/.+?)'/.exec(source)!;
        const file = `src/app/${module[1]}.ts`;
        const selector = /selector: '(.+?)'/.exec(readFileSync(file, 'utf8'))![1]!;
        return { path, url: kind === 'Tabs' ? `/tabs/tabs/${path}` : `/${path}`, file, selector };
      }),
  );
}
