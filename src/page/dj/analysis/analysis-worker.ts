/** Fetches, decodes and analyses a track away from the page's thread. */
import { decodeTrack } from './decode-track';
import { analyzeSamples } from './measure/analyze-samples';
import { SR } from './measure/sound-frames';
import { answerJob } from './one-job-worker';

answerJob(async (address: string) => analyzeSamples(await decodeTrack(address, SR)));
