const CHANGES = { childList: true, characterData: true, subtree: true };

/** Puts the current page's title before the shop's name in the window's title, and has screen readers announce it. */
export function announcePages(): void {
  const shopName = document.title;
  const status = document.createElement('div');
  status.className = 'unseen';
  status.role = 'status';
  // Closed, because a search for a title's text should find the page itself.
  const announcer = status.attachShadow({ mode: 'closed' });
  document.body.append(status);

  let page: Element;
  // Some titles are loaded with the page's data, and can change with it.
  const observer = new MutationObserver(() => announce());
  const announce = () => {
    const headings = [...page.querySelectorAll<HTMLElement>('ion-title, h1')];
    const heading = headings.find(({ textContent }) => textContent.trim());
    observer.disconnect();
    observer.observe(heading ?? page, CHANGES);
    // A second line is no part of the title, such as when a customer was last seen.
    const [line = ''] = heading?.innerText.trim().split('\n') ?? [];
    const title = line.replace(/^./u, letter => letter.toLocaleUpperCase());
    document.title = title ? `${title} · ${shopName}` : shopName;
    if (announcer.textContent !== (title || shopName)) announcer.textContent = title || shopName;
  };

  const enter = ({ target }: Event) => {
    // The tabs are a frame around a page that gets the same event, and a dialog has a name of its own.
    if (!(target instanceof Element) || target.matches('app-tabs, ion-modal *')) return;
    page = target;
    announce();
  };
  document.addEventListener('ionViewDidEnter', enter, true);
}
