/** The settings of this start: the defaults, overridden by environment variables. */
import { readSettings } from '../shared/settings';

export const settings = readSettings(process.env);
