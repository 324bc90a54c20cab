/** Gives each modal its title as its accessible name. Ionic names a modal only if the caller passes a label. */
export function nameModalsByTitle(): void {
  for (const event of ['ionModalWillPresent', 'ionModalDidPresent'])
    addEventListener(event, ({ target }) => {
      if (!(target instanceof HTMLElement) || target.hasAttribute('aria-label')) return;
      const title = target.querySelector('ion-title, h1, h2')?.textContent.trim();
      target.shadowRoot?.querySelector('[role=dialog]')?.setAttribute('aria-label', title || document.title);
    });
}
