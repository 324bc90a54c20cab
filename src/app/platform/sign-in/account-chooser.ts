import type { ProviderResult } from '#domain/cloud/protocol';

/** Shows the backend's fake provider sign-in page in a full-screen iframe and returns its result. */
export async function chooseAccount(url: string): Promise<ProviderResult> {
  const page = await fetch(url).catch(() => undefined);
  if (!page?.ok) return { error: 'failed' }; // the user could not close an empty iframe

  const frame = document.createElement('iframe');
  frame.src = url;
  frame.style.cssText = 'position: fixed; inset: 0; z-index: 100000; width: 100%; height: 100%; border: 0';
  document.body.append(frame);
  try {
    return await waitForResult(frame);
  } finally {
    frame.remove();
  }
}

function waitForResult(frame: HTMLIFrameElement): Promise<ProviderResult> {
  return new Promise(resolve => {
    const listening = new AbortController();
    const onMessage = ({ source, data }: MessageEvent<{ providerResult?: ProviderResult }>) => {
      if (source !== frame.contentWindow || !data.providerResult) return;
      listening.abort();
      resolve(data.providerResult);
    };
    addEventListener('message', onMessage, listening);
  });
}
