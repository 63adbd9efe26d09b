/** The settings of this start: the defaults, what an installer has built in, and over both the environment variables. */
import { readSettings } from '../shared/settings';

/** By the names of the environment variables; there is nothing but in an installer's program. */
declare const BUILT_IN: Readonly<Record<string, string>> | undefined;
const builtIn = typeof BUILT_IN === 'undefined' ? {} : BUILT_IN;

export const settings = readSettings({ ...builtIn, ...process.env });
