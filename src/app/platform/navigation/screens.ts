import { inject, Service } from '@angular/core';
import { Router, type Routes } from '@angular/router';

/** The paths that have a route, so that links to missing pages can be hidden. */
@Service()
export class Screens {
  private readonly paths = new Set(collectPaths(inject(Router).config));

  has(path: string): boolean {
    return this.paths.has(path);
  }
}

const collectPaths = (routes: Routes, prefix = ''): string[] =>
  routes.flatMap(({ path = '', children = [] }) => [
    `${prefix}${path}`,
    ...collectPaths(children, `${prefix}${path}/`),
  ]);
