import type { AlertOptions } from '#app/platform/ionic';

/** Selects a dialog's icon and its color. See styles/dialogs.css. */
export type DialogTone = 'info' | 'question' | 'success' | 'warning' | 'failure';

export interface DialogOptions extends AlertOptions {
  /** Defaults to `warning` with a destructive button, `question` with several buttons, and `info` otherwise. */
  tone?: DialogTone;
}

function defaultTone({ buttons = [] }: AlertOptions): DialogTone {
  if (buttons.some(button => typeof button === 'object' && button.role === 'destructive')) return 'warning';
  return buttons.length > 1 ? 'question' : 'info';
}

/** Adds the classes for the tone, and an accessible name if there is no header to provide one. */
export function toAlertOptions({ tone, ...options }: DialogOptions): AlertOptions {
  const { cssClass = [], header, htmlAttributes, message } = options;
  const name = !header && typeof message === 'string' ? { 'aria-label': message } : {};
  return {
    ...options,
    cssClass: ['dialog', `dialog-${tone ?? defaultTone(options)}`].concat(cssClass),
    htmlAttributes: { ...name, ...htmlAttributes },
  };
}
