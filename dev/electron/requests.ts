// Watches the documents that a page asks for: refuses navigations, and lets policies allow the own schemes.
import type { Protocol, Target } from './chromium';
import { PreventableEvent } from './complete';
import type { Contents } from './contents';

type Paused = Protocol.Fetch.requestPausedPayload;

const policyHeader = /^content-security-policy(-report-only)?$/i;
/**
 * Matches the whole element, up to its first `>`, and through the `g` flag each one in the
 * document.
 */
const policyElement = /<meta[^>]+content-security-policy[^>]+>/gi;

export class Requests {
  /** Navigations that the page started and a listener of `will-navigate` refused. */
  private readonly refused = new Set<string>();

  constructor(private readonly contents: Contents) {}

  /**
   * A document's request pauses twice, before it leaves and when its reply arrives. It stays
   * paused until a command continues, fails or fulfils it, so each path through `handle` must end
   * in one.
   */
  async listen(target: Target): Promise<void> {
    target.on('Fetch.requestPaused', (paused) => {
      // A request can be dropped while its reply is made ready.
      this.handle(target, paused).catch(() =>
        target.tell('Fetch.continueRequest', { requestId: paused.requestId }),
      );
    });
    await target.send('Fetch.enable', {
      patterns: [
        { resourceType: 'Document', requestStage: 'Request' },
        { resourceType: 'Document', requestStage: 'Response' },
      ],
    });
  }

  /**
   * Only notes the decision of the listeners; `handleRequest` aborts the request when it pauses
   * with the same address. An allowed navigation also wipes an older refusal of that address,
   * which would otherwise hit it.
   */
  pageNavigates(url: string): void {
    const event = Object.assign(new PreventableEvent(), { url, isMainFrame: true, isSameDocument: false });
    this.contents.emit('will-navigate', event, url);
    if (event.defaultPrevented) this.refused.add(url);
    else this.refused.delete(url);
  }

  /** What the program itself loads is never refused. */
  programNavigates(): void {
    this.refused.clear();
  }

  private async handle(target: Target, paused: Paused): Promise<void> {
    const { requestId } = paused;
    // A failed request has no reply to adjust, so its error goes on to the page.
    if (paused.responseErrorReason) target.tell('Fetch.continueRequest', { requestId });
    else if (paused.responseStatusCode === undefined) this.handleRequest(target, paused);
    else await this.handleReply(target, paused, paused.responseStatusCode);
  }

  private handleRequest(target: Target, { requestId, request, frameId, ...paused }: Paused): void {
    // The main frame has the same id as its target; documents of inner frames pass unasked.
    const isMain = frameId === this.contents.targetId;
    // `delete` answers whether the address was refused and uses the refusal up, so it stops one
    // request only. The listeners of `will-redirect` are not asked about a request that is already
    // refused.
    if (isMain && (this.refused.delete(request.url) || this.refusesRedirect(request.url, paused))) {
      target.tell('Fetch.failRequest', { requestId, errorReason: 'Aborted' });
    } else target.tell('Fetch.continueRequest', { requestId });
  }

  private refusesRedirect(
    url: string,
    { redirectedRequestId }: Pick<Paused, 'redirectedRequestId'>,
  ): boolean {
    if (!redirectedRequestId) return false;
    const event = Object.assign(new PreventableEvent(), { url, isMainFrame: true, isSameDocument: false });
    this.contents.emit('will-redirect', event, url, false, true, 1, 1);
    return event.defaultPrevented;
  }

  private async handleReply(target: Target, paused: Paused, responseCode: number): Promise<void> {
    const { requestId, responseHeaders: headers = [] } = paused;
    const { protocol } = this.contents.session;
    const allow = (policy: string): string => protocol.allowIn(policy);
    const responseHeaders = headers.map(({ name, value }) => ({
      name,
      value: policyHeader.test(name) ? allow(value) : value,
    }));
    // Chromium hands out no body for a redirect, so only its headers are adjusted. The request
    // that follows pauses anew and carries `redirectedRequestId`.
    if (responseCode >= 300 && responseCode < 400) {
      target.tell('Fetch.continueResponse', { requestId, responseCode, responseHeaders });
      return;
    }
    // The reply is still held back here, so the permissions are settled before a script of the
    // document can ask.
    await this.contents.session.grantPermissions(this.contents, paused.request.url);
    const { body, base64Encoded } = await target.send('Fetch.getResponseBody', { requestId });
    // Latin-1 turns each byte into one character and back, so a page of any encoding survives. The
    // UTF-8 bytes C3 A9 become two characters and leave as the same two bytes.
    const page = Buffer.from(body, base64Encoded ? 'base64' : 'utf8').toString('latin1');
    const adjusted = page.replace(policyElement, allow);
    // The body goes out as plain text and may have grown, so the old encoding and length headers
    // are dropped.
    target.tell('Fetch.fulfillRequest', {
      requestId,
      responseCode,
      responseHeaders: responseHeaders.filter(({ name }) => !/^content-(encoding|length)$/i.test(name)),
      body: Buffer.from(adjusted, 'latin1').toString('base64'),
    });
  }
}
