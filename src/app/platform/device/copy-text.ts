/** Copies text to the clipboard. */
export async function copyText(text: string): Promise<void> {
  if (isSecureContext) return navigator.clipboard.writeText(text);
  // The Clipboard API needs HTTPS, which is missing when a phone opens a development server on the local network.
  const field = document.createElement('textarea');
  field.value = text;
  document.body.append(field);
  field.select();
  // eslint-disable-next-line @typescript-eslint/no-deprecated -- the only way to copy outside a secure context
  document.execCommand('copy');
  field.remove();
}
