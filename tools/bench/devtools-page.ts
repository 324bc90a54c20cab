import type { CDPSession } from 'playwright-core';

interface Message {
  id?: number;
  method?: string;
  params?: unknown;
  result?: unknown;
  error?: { message: string };
}

type Parameters = Record<string, unknown>;

/**
 * A page that Playwright does not control. Playwright enables DevTools' Runtime domain, with which Chromium parses the
 * whole bundle a second time as soon as the app creates an Error. On a phone this takes 400 ms, which no user waits for.
 */
export class DevToolsPage {
  private readonly browser: CDPSession;
  private readonly targetId: string;
  private readonly sessionId: string;
  private readonly requests = new Map<number, (response: Message) => void>();
  private readonly listeners: ((method: string, params: unknown) => void)[] = [];

  private constructor(browser: CDPSession, targetId: string, sessionId: string) {
    this.browser = browser;
    this.targetId = targetId;
    this.sessionId = sessionId;
    browser.on('Target.receivedMessageFromTarget', event => {
      if (event.sessionId === sessionId) this.receive(JSON.parse(event.message) as Message);
    });
  }

  static async open(browser: CDPSession, browserContextId: string): Promise<DevToolsPage> {
    const { targetId } = await browser.send('Target.createTarget', { url: 'about:blank', browserContextId });
    // Without "flatten", the messages of the page go through the session of the browser.
    const { sessionId } = await browser.send('Target.attachToTarget', { targetId, flatten: false });
    return new DevToolsPage(browser, targetId, sessionId);
  }

  async send(method: string, params: Parameters = {}): Promise<unknown> {
    const id = this.requests.size + 1;
    const response = new Promise<Message>(resolve => this.requests.set(id, resolve));
    const message = JSON.stringify({ id, method, params });
    await this.browser.send('Target.sendMessageToTarget', { sessionId: this.sessionId, message });
    const { result, error } = await response;
    if (error) throw new Error(`${method}: ${error.message}`);
    return result;
  }

  onEvent(listener: (method: string, params: unknown) => void): void {
    this.listeners.push(listener);
  }

  async evaluate<T>(expression: string): Promise<T> {
    const { result } = (await this.send('Runtime.evaluate', { expression, returnByValue: true })) as {
      result: { value: T };
    };
    return result.value;
  }

  async close(): Promise<void> {
    await this.browser.send('Target.closeTarget', { targetId: this.targetId });
  }

  private receive(message: Message): void {
    if (message.id !== undefined) this.requests.get(message.id)?.(message);
    else if (message.method) for (const listener of this.listeners) listener(message.method, message.params);
  }
}
