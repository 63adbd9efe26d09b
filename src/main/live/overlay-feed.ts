/** What the overlays in streaming software are told: their design, the current song, its sound and the song requests. */
import { readFileSync } from 'node:fs';
import type { NowPlayingRecord } from '../../shared/records';
import type { OverlayDesign, PublicNowPlaying } from '../../shared/stream-overlay';
import { createLatestFile } from '../system/latest-file';
import { textFor } from './now-playing-text';
import { createOverlayClients } from './overlay-clients';
import { coverKey } from './overlay-cover';

interface FeedOptions {
  /** Where the design is kept. */
  designFile: string;
  /** Where the current song's text goes, when the user wants that. Its folder may be unknown. */
  textFile(): string;
  onCount(count: number): void;
}

type Song = Omit<PublicNowPlaying, 'sent_at'>;

const nothing: Song = {
  title: null,
  artist: null,
  art_url: null,
  playing: false,
  position_ms: 0,
  duration_ms: 0,
};

function readDesign(file: string): Partial<OverlayDesign> {
  try {
    const design: unknown = JSON.parse(readFileSync(file, 'utf8'));
    return design instanceof Object && !Array.isArray(design) ? design : {};
  } catch {
    // None was stored yet, or the file is broken: the overlay has its own defaults.
    return {};
  }
}

export type OverlayFeed = ReturnType<typeof createOverlayFeed>;

export function createOverlayFeed({ designFile, textFile, onCount }: FeedOptions) {
  const clients = createOverlayClients(onCount);
  const storeDesign = createLatestFile(() => designFile);
  const storeText = createLatestFile(textFile);
  let storedDesign: Partial<OverlayDesign> | undefined;
  let song = nothing;
  /** Undefined has the file written, whatever it holds. */
  let storedText: string | undefined;

  function design(): Partial<OverlayDesign> {
    storedDesign ??= readDesign(designFile);
    return storedDesign;
  }

  const nowPlaying = (): PublicNowPlaying => ({
    ...song,
    art_url: song.art_url && `/api/art?v=${coverKey(song.art_url)}`,
    sent_at: Date.now(),
  });

  function updateText(): void {
    const text = textFor(song, design());
    if (text === undefined || text === storedText) return;
    storedText = text;
    void storeText(text);
  }

  return {
    design,
    nowPlaying,
    song: () => song,
    count: clients.count,
    send: clients.send,
    connect: (client: Parameters<typeof clients.add>[0]) => clients.add(client, design(), nowPlaying()),

    setDesign(next: Partial<OverlayDesign> | undefined): void {
      storedDesign = next ?? {};
      clients.send('cfg', storedDesign);
      void storeDesign(JSON.stringify(storedDesign));
      storedText = undefined;
      updateText();
    },

    setSong({ queue: _, queueIndex: _index, volume: _volume, ...next }: NowPlayingRecord): void {
      if (next.title !== song.title) storedText = undefined;
      song = next;
      clients.send('np', nowPlaying());
      updateText();
    },
  };
}
