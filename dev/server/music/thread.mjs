// Starts worker.ts in a thread: Node 20 doesn't hand the reading of TypeScript down from the main thread.
import { register } from 'tsx/esm/api';

register();
await import('./worker.ts');
