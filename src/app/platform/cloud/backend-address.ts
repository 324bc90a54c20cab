import { DOCUMENT, inject, InjectionToken } from '@angular/core';

/** In a browser the backend serves the app itself; inside a phone's shell the start page names its address. */
export const BackendAddress = new InjectionToken<string>('BackendAddress', {
  factory: () => {
    const document = inject(DOCUMENT);
    return document.querySelector<HTMLMetaElement>('meta[name=backend]')?.content || document.location.origin;
  },
});
