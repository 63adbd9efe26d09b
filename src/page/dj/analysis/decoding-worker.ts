/** The worker behind `decodeTrack`. */
import type { DecodingJob } from './decode-track';
import { answerJob } from './one-job-worker';
import { readTrack } from './track-reader';

answerJob(({ pieces, rate }: DecodingJob) => readTrack(new Blob(pieces), rate));
