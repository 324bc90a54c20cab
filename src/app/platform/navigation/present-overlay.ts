/** Presents an overlay and blocks taps until it covers the page, so a double tap cannot open it or save twice. */
export async function presentOverlay<Overlay extends { present(): Promise<void> }>(
  creating: Overlay | Promise<Overlay>,
): Promise<Overlay> {
  const swallow = (tap: Event) => tap.stopPropagation();
  addEventListener('click', swallow, { capture: true });
  try {
    const overlay = await creating;
    await overlay.present();
    return overlay;
  } finally {
    removeEventListener('click', swallow, { capture: true });
  }
}
