import type { ProviderResult } from '#domain/cloud/protocol';

/** The page that the backend shows in place of a provider's own, laid over the whole app. */
export async function chooseAccount(address: string): Promise<ProviderResult> {
  const page = await fetch(address).catch(() => undefined);
  if (!page?.ok) return { refused: 'failed' }; // an empty frame could not be closed

  const frame = document.createElement('iframe');
  frame.src = address;
  frame.style.cssText = 'position: fixed; inset: 0; z-index: 100000; width: 100%; height: 100%; border: 0';
  document.body.append(frame);
  try {
    return await answerFrom(frame);
  } finally {
    frame.remove();
  }
}

function answerFrom(frame: HTMLIFrameElement): Promise<ProviderResult> {
  return new Promise(answered => {
    const heard = new AbortController();
    const hear = ({ source, data }: MessageEvent<{ providerAnswer?: ProviderResult }>) => {
      if (source !== frame.contentWindow || !data.providerAnswer) return;
      heard.abort();
      answered(data.providerAnswer);
    };
    addEventListener('message', hear, heard);
  });
}
