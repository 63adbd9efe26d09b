/** How long the page's thread works, whatever else the machine does. */
import type { Page } from 'playwright-core';

interface TraceEvent {
  name: string;
  pid: number;
  tid: number;
  /** Microseconds: when it began, how long it took, and for how long the processor worked on it. */
  ts: number;
  dur?: number;
  tdur?: number;
  args: { data?: { type?: string; timerId?: number } };
}

/** What the page's threads do during the work. */
export async function traceOf(page: Page, work: () => Promise<unknown>): Promise<TraceEvent[]> {
  const session = await page.context().newCDPSession(page);
  const events: TraceEvent[] = [];
  session.on('Tracing.dataCollected', ({ value }) => events.push(...(value as unknown as TraceEvent[])));
  const complete = new Promise((resolve) => session.once('Tracing.tracingComplete', resolve));
  await session.send('Tracing.start', {
    traceConfig: { includedCategories: ['devtools.timeline', 'disabled-by-default-devtools.timeline'] },
  });
  await work();
  await session.send('Tracing.end');
  await complete;
  await session.detach();
  return events;
}

/** Milliseconds of each task, from the one that handles the first event of this type on. */
export async function tasksFrom(page: Page, type: string, work: () => Promise<void>): Promise<number[]> {
  const events = await traceOf(page, work);
  const first = events.find(({ name, args }) => name === 'EventDispatch' && args.data?.type === type);
  if (!first) throw new Error(`The trace holds no ${type}`);
  return events
    .filter(
      ({ name, pid, tid, ts, dur = 0 }) =>
        name === 'RunTask' && pid === first.pid && tid === first.tid && ts + dur > first.ts,
    )
    .toSorted((one, other) => one.ts - other.ts)
    .map(({ tdur = 0 }) => tdur / 1000);
}
