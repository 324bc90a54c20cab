const callbacks = new Map<Element, () => void>();
/** Shared by all elements: a list can have a thousand images, and every observer costs time on each scroll. */
let observer: IntersectionObserver | undefined;

/** Calls `callback` once, when the element nears the viewport. Returns a function that cancels the wait. */
export function onNearViewport(element: Element, callback: () => void): () => void {
  observer ??= new IntersectionObserver(
    entries => entries.filter(entry => entry.isIntersecting).forEach(({ target }) => notify(target)),
    { rootMargin: '300px', scrollMargin: '300px' }, // pages scroll inside ion-content, not the window
  );
  callbacks.set(element, callback);
  observer.observe(element);
  return () => unobserve(element);
}

function notify(element: Element): void {
  callbacks.get(element)?.();
  unobserve(element);
}

function unobserve(element: Element): void {
  callbacks.delete(element);
  observer?.unobserve(element);
}
