/** Failures that no code caught end neither the program nor the music; they are written down. */
import { appendFileSync } from 'node:fs';
import { join } from 'node:path';
import { app } from 'electron';

type Kind = 'uncaughtException' | 'unhandledRejection';

function logLine(kind: Kind, failure: unknown, at: Date): string {
  const details = (failure instanceof Error && failure.stack) || String(failure);
  return `[${at.toISOString()}] ${kind}: ${details}\n`;
}

function logMainError(kind: Kind, failure: unknown): void {
  console.error(`${kind}:`, failure);
  try {
    appendFileSync(join(app.getPath('userData'), 'kavoron-error.log'), logLine(kind, failure, new Date()));
  } catch {
    // A full disk must not become the next failure.
  }
}

export function startErrorLog(): void {
  process.on('uncaughtException', (failure) => logMainError('uncaughtException', failure));
  process.on('unhandledRejection', (failure) => logMainError('unhandledRejection', failure));
}
