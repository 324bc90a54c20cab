import { DOCUMENT, inject, InjectionToken } from '@angular/core';
import { builtInEnvironment } from '#domain/config/environment';

/** In a browser the backend serves the app itself; inside a phone's shell the start page names its address. */
export const BACKEND_URL = new InjectionToken<string>('BackendAddress', {
  factory: () => {
    const document = inject(DOCUMENT);
    const named = document.querySelector<HTMLMetaElement>('meta[name=backend]')?.content;
    return builtInEnvironment.cloudProject.databaseURL || named || document.location.origin;
  },
});
