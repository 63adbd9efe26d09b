// Watches a page's requests: refuses navigations, rewrites headers, and lets policies allow the own schemes.
import type { Protocol, Target } from './chromium';
import { PreventableEvent } from './complete';
import type { Contents } from './contents';

type Paused = Protocol.Fetch.requestPausedPayload;
type Header = Protocol.Fetch.HeaderEntry;

const policyHeader = /^content-security-policy(-report-only)?$/i;
const policyElement = /<meta[^>]+content-security-policy[^>]+>/gi;

const fromEntries = (headers: Header[]): Record<string, string[]> => {
  const record: Record<string, string[]> = {};
  for (const { name, value } of headers) record[name] = [...(record[name] ?? []), value];
  return record;
};
const toEntries = (record: Record<string, string | string[]>): Header[] =>
  Object.entries(record).flatMap(([name, value]) => [value].flat().map((one) => ({ name, value: one })));

export class Requests {
  /** Navigations that the page started and a listener of `will-navigate` refused. */
  private readonly refused = new Set<string>();

  constructor(private readonly contents: Contents) {}

  async listen(target: Target): Promise<void> {
    target.on('Fetch.requestPaused', (paused) => {
      // A request can be dropped while a hook thinks about it.
      this.handle(target, paused).catch(() =>
        target.tell('Fetch.continueRequest', { requestId: paused.requestId }),
      );
    });
    await this.watch(target);
  }

  async watch(target: Target): Promise<void> {
    await target.send('Fetch.enable', { patterns: this.patterns() });
  }

  private patterns(): Protocol.Fetch.RequestPattern[] {
    const { beforeSendHeaders, headersReceived } = this.contents.session;
    return [
      { resourceType: 'Document', requestStage: 'Request' },
      { resourceType: 'Document', requestStage: 'Response' },
      ...beforeSendHeaders.patterns().map((urlPattern) => ({ urlPattern, requestStage: 'Request' as const })),
      ...headersReceived.patterns().map((urlPattern) => ({ urlPattern, requestStage: 'Response' as const })),
    ];
  }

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
    if (paused.responseErrorReason) target.tell('Fetch.continueRequest', { requestId });
    else if (paused.responseStatusCode === undefined) await this.handleRequest(target, paused);
    else await this.handleReply(target, paused, paused.responseStatusCode);
  }

  private async handleRequest(
    target: Target,
    { requestId, request, frameId, resourceType, ...paused }: Paused,
  ) {
    const isMainDocument = resourceType === 'Document' && frameId === this.contents.targetId;
    if (isMainDocument && (this.refused.delete(request.url) || this.refusesRedirect(request.url, paused))) {
      target.tell('Fetch.failRequest', { requestId, errorReason: 'Aborted' });
      return;
    }
    const { beforeSendHeaders } = this.contents.session;
    if (!beforeSendHeaders.wants(request.url)) {
      target.tell('Fetch.continueRequest', { requestId });
      return;
    }
    const details = { ...this.details(request, resourceType), requestHeaders: { ...request.headers } };
    beforeSendHeaders.listener?.(details as never, ({ cancel, requestHeaders }) => {
      if (cancel) target.tell('Fetch.failRequest', { requestId, errorReason: 'BlockedByClient' });
      else {
        const headers = requestHeaders && { headers: toEntries(requestHeaders) };
        target.tell('Fetch.continueRequest', { requestId, ...headers });
      }
    });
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
    const {
      requestId,
      request,
      resourceType,
      responseStatusText: responsePhrase,
      responseHeaders = [],
    } = paused;
    const { headersReceived } = this.contents.session;
    const isDocument = resourceType === 'Document';
    const reply = (headers: Header[]): void => {
      if (isDocument) this.replyDocument(target, paused, responseCode, headers);
      else if (headers === responseHeaders) target.tell('Fetch.continueResponse', { requestId });
      else {
        const status = { responseCode, ...(responsePhrase && { responsePhrase }) };
        target.tell('Fetch.continueResponse', { requestId, ...status, responseHeaders: headers });
      }
    };
    if (!headersReceived.wants(request.url)) return reply(responseHeaders);
    const details = {
      ...this.details(request, resourceType),
      statusCode: responseCode,
      statusLine: `HTTP/1.1 ${responseCode} ${responsePhrase ?? ''}`.trim(),
      responseHeaders: fromEntries(responseHeaders),
    };
    headersReceived.listener?.(details as never, ({ cancel, responseHeaders: rewritten }) => {
      if (cancel) target.tell('Fetch.failRequest', { requestId, errorReason: 'BlockedByClient' });
      else reply(rewritten ? toEntries(rewritten) : responseHeaders);
    });
  }

  private details(request: Protocol.Network.Request, resourceType: string): object {
    const types: Record<string, string> = { Document: 'mainFrame', XHR: 'xhr', Fetch: 'xhr', Media: 'media' };
    return {
      id: 0,
      url: request.url,
      method: request.method,
      webContents: this.contents,
      webContentsId: this.contents.id,
      resourceType: types[resourceType] ?? resourceType.toLowerCase(),
      referrer: request.headers['Referer'] ?? '',
      timestamp: Date.now(),
    };
  }

  private async replyDocument(
    target: Target,
    paused: Paused,
    responseCode: number,
    headers: Header[],
  ): Promise<void> {
    const { requestId } = paused;
    const { protocol } = this.contents.session;
    const allow = (policy: string): string => protocol.allowIn(policy);
    const responseHeaders = headers.map(({ name, value }) => ({
      name,
      value: policyHeader.test(name) ? allow(value) : value,
    }));
    if (responseCode >= 300 && responseCode < 400) {
      target.tell('Fetch.continueResponse', { requestId, responseCode, responseHeaders });
      return;
    }
    await this.contents.session.grantPermissions(this.contents, paused.request.url);
    const { body, base64Encoded } = await target.send('Fetch.getResponseBody', { requestId });
    const page = Buffer.from(body, base64Encoded ? 'base64' : 'utf8').toString('latin1');
    const adjusted = page.replace(policyElement, allow);
    target.tell('Fetch.fulfillRequest', {
      requestId,
      responseCode,
      responseHeaders: responseHeaders.filter(({ name }) => !/^content-(encoding|length)$/i.test(name)),
      body: Buffer.from(adjusted, 'latin1').toString('base64'),
    });
  }
}
