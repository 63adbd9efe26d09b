/** Failures that no code caught end neither the program nor the music; they are written down. */
import { appendFileSync, renameSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { app } from 'electron';

/** A failure that repeats would fill the disk. The file before the current one is kept. */
const LARGEST_LOG = 1024 ** 2;

type Kind = 'uncaughtException' | 'unhandledRejection';

function logLine(kind: Kind, failure: unknown, at: Date): string {
  const details = (failure instanceof Error && failure.stack) || String(failure);
  return `[${at.toISOString()}] ${kind}: ${details}\n`;
}

function logMainError(kind: Kind, failure: unknown): void {
  console.error(`${kind}:`, failure);
  try {
    const file = join(app.getPath('userData'), 'kavoron-error.log');
    if ((statSync(file, { throwIfNoEntry: false })?.size ?? 0) > LARGEST_LOG) renameSync(file, `${file}.old`);
    appendFileSync(file, logLine(kind, failure, new Date()));
  } catch {
    // A full disk must not become the next failure.
  }
}

export function startErrorLog(): void {
  process.on('uncaughtException', (failure) => logMainError('uncaughtException', failure));
  process.on('unhandledRejection', (failure) => logMainError('unhandledRejection', failure));
}
