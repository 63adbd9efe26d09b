/** Which files can become songs, and what their names tell. */

/** What the file chooser offers. */
export const ACCEPTED_AUDIO =
  'audio/*,.mp3,.wav,.flac,.m4a,.aac,.ogg,.oga,.opus,.aif,.aiff,.wma,.alac,.webm,.mka,.caf,.wv,.ape';

const AUDIO_NAME =
  /\.(?:mp3|wav|flac|m4a|aac|ogg|oga|opus|aiff?|wma|alac|webm|mka|caf|mp2|ac3|amr|3gp|wv|ape|dsf|ytstream~[\w-]*)$/i;

export const isAudioFile = ({ name }: Pick<File, 'name'>) => AUDIO_NAME.test(name);

/** What only numbers the song is no artist. */
const NUMBER = /^\d{1,2}\s+[-–]\s+/;
const ARTIST_AND_TITLE = /^(.+?)\s+[-–]\s+(.+)$/s;

/** The artist is empty where the name tells none. */
export function songFromFileName(name: string): { artist: string; title: string } {
  const text = name
    .replace(/\.[^.]*$/, '')
    .replace(/_+/g, ' ')
    .trim()
    .replace(NUMBER, '');
  const [, artist = '', title = text] = ARTIST_AND_TITLE.exec(text) ?? [];
  return { artist: artist.trim(), title: title.trim() };
}
