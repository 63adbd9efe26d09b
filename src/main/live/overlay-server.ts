/** The local server for streaming software: it gives out the overlay page and everything that this page asks for. */
import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http';
import classicPage from './classic-overlay.html?raw';
import { nowPlayingText } from './now-playing-text';
import { coverKey, createCoverLoader } from './overlay-cover';
import type { OverlayFeed } from './overlay-feed';

interface AnswerOptions {
  feed: OverlayFeed;
  /** Reads the overlay page. */
  readPage(): Promise<string>;
  fetch: typeof globalThis.fetch;
}

type Answer = (response: ServerResponse, query: URLSearchParams) => void | Promise<void>;

const OWN_NAMES = ['', 'localhost', '127.0.0.1', '[::1]'];
const HTML = { 'Content-Type': 'text/html; charset=utf-8' };
const UNCACHED = { 'Cache-Control': 'no-store' };
const FOR_EVERY_PAGE = { 'Access-Control-Allow-Origin': '*' };

/** A web site can have its own name lead here, and would then count as the overlay's. */
const isForeign = ({ headers: { host = '' } }: IncomingMessage) =>
  !OWN_NAMES.includes(host.toLowerCase().replace(/:\d*$/, ''));

const classicPageFor = (query: URLSearchParams) =>
  query.get('bg') === 'green'
    ? classicPage.replace('background: transparent', 'background: #00ff00')
    : classicPage;

function createAnswers({ feed, readPage, fetch }: AnswerOptions) {
  const loadCover = createCoverLoader(fetch);

  const overlayPage: Answer = async (response, query) => {
    const page = await readPage().catch(() => classicPageFor(query));
    response.writeHead(200, { ...HTML, ...UNCACHED }).end(page);
  };

  const cover: Answer = async (response, query) => {
    const address = feed.song().art_url;
    const found = address ? await loadCover(address).catch(() => undefined) : undefined;
    if (!address || !found) {
      response.writeHead(404).end();
      return;
    }
    // Who asks for another song's cover gets the current one, but must not keep it under that address.
    const isCurrent = query.get('v') === coverKey(address);
    response
      .writeHead(200, {
        'Content-Type': found.type,
        ...(isCurrent ? { 'Cache-Control': 'max-age=3600' } : UNCACHED),
        ...FOR_EVERY_PAGE,
      })
      .end(found.bytes);
  };

  const answers = new Map<string, Answer>([
    ['/overlay', overlayPage],
    ['/overlay/', overlayPage],
    ['/overlay-classic', (response, query) => void response.writeHead(200, HTML).end(classicPageFor(query))],
    ['/api/events', feed.connect],
    [
      '/api/nowplaying',
      (response) =>
        void response
          .writeHead(200, { 'Content-Type': 'application/json', ...FOR_EVERY_PAGE })
          .end(JSON.stringify({ ok: true, ...feed.nowPlaying() })),
    ],
    ['/api/art', cover],
    [
      '/nowplaying.txt',
      (response) => {
        const song = feed.song();
        response
          .writeHead(200, { 'Content-Type': 'text/plain; charset=utf-8', ...UNCACHED })
          .end(song.playing ? nowPlayingText(song, feed.design().txtTemplate) : '');
      },
    ],
  ]);

  return async (request: IncomingMessage, response: ServerResponse): Promise<void> => {
    if (isForeign(request)) {
      response.writeHead(403).end();
      return;
    }
    const [path = '', query] = (request.url ?? '').split('?', 2);
    const answer = answers.get(path);
    if (answer) await answer(response, new URLSearchParams(query));
    else response.writeHead(404).end('Not found');
  };
}

/** Simple programs ask without saying whom. */
export const createOverlayServer = (options: AnswerOptions): Server =>
  createServer({ requireHostHeader: false }, createAnswers(options));
