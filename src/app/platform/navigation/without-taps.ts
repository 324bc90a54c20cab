/** What is to cover the screen takes a moment to do so, and a second tap would save twice. */
export async function withoutTaps(cover: () => Promise<void>): Promise<void> {
  const swallow = (tap: Event) => tap.stopPropagation();
  addEventListener('click', swallow, { capture: true });
  try {
    await cover();
  } finally {
    removeEventListener('click', swallow, { capture: true });
  }
}
