/** What must run before the page's body is parsed: a script of its own, since a module waits for the whole page. */
import { layStoredColors } from './designs/design-record/stored-design';
import { markWindowVariant } from './frame/window/window-variant';
import { startTranslator } from './language/translator/translator';

markWindowVariant();
layStoredColors();
startTranslator();
