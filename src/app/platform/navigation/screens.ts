import { inject, Service } from '@angular/core';
import { Router, type Routes } from '@angular/router';

/** Which screens the app has: what leads to a missing one is not shown. */
@Service()
export class Screens {
  private readonly paths = new Set(pathsOf(inject(Router).config));

  has(path: string): boolean {
    return this.paths.has(path);
  }
}

const pathsOf = (routes: Routes, above = ''): string[] =>
  routes.flatMap(({ path, children = [] }) => [`${above}${path}`, ...pathsOf(children, `${above}${path}/`)]);
