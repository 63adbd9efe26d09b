/** Fetches, decodes and maps a track away from the page's thread. */
import { answerJob } from '../analysis/one-job-worker';
import { mapTrack } from './map-track';

answerJob(mapTrack);
postMessage('ready');
