import { DOCUMENT, inject, InjectionToken } from '@angular/core';
import { builtInEnvironment } from '#domain/config/environment';

/** In a browser the backend serves the app itself. In the native app, a meta tag in index.html holds its URL. */
export const BACKEND_URL = new InjectionToken<string>('BACKEND_URL', {
  factory: () => {
    const document = inject(DOCUMENT);
    const metaUrl = document.querySelector<HTMLMetaElement>('meta[name=backend]')?.content;
    return builtInEnvironment.cloudProject.databaseURL || metaUrl || document.location.origin;
  },
});
