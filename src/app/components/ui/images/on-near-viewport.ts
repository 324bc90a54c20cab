const waiting = new Map<Element, () => void>();
/** One for all: a list may hold a thousand pictures, and the browser asks each observer at every scroll. */
let observer: IntersectionObserver | undefined;

/** Calls once, when the element comes near the screen. Returns how to stop waiting. */
export function onNearViewport(element: Element, come: () => void): () => void {
  observer ??= new IntersectionObserver(
    entries => entries.filter(entry => entry.isIntersecting).forEach(({ target }) => arrive(target)),
    { rootMargin: '300px', scrollMargin: '300px' }, // pages scroll in an element of their own
  );
  waiting.set(element, come);
  observer.observe(element);
  return () => forget(element);
}

function arrive(element: Element): void {
  waiting.get(element)?.();
  forget(element);
}

function forget(element: Element): void {
  waiting.delete(element);
  observer?.unobserve(element);
}
