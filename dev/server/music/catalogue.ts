/** The songs of the practice server, with all that is known of them before a sample is made. */
import { type Language, type LyricsLine, singLine } from './lyrics';
import type { StyleName } from './styles';

export type SectionType = 'intro' | 'groove' | 'break' | 'build' | 'drop' | 'outro';

export interface Section {
  readonly type: SectionType;
  readonly startMs: number;
  readonly endMs: number;
}

export interface Key {
  /** As musicians write it: "F#m" is F sharp minor, "F" is F major. */
  readonly name: string;
  readonly camelot: string;
  /** 0 is C, 11 is B. */
  readonly tonic: number;
  readonly minor: boolean;
}

/** What a song is made from. */
export interface Recipe {
  readonly id: string;
  readonly artist: string;
  readonly title: string;
  readonly album: string;
  readonly year: number;
  readonly genre: string;
  readonly style: StyleName;
  readonly bpm: number;
  readonly key: string;
  /** Steps of the scale, from 0, spread evenly over eight bars. */
  readonly chords: readonly number[];
  /** Each section's length is given in phrases of eight bars. */
  readonly form: readonly (readonly [type: SectionType, phrases: number])[];
  /** Where the first beat lies. */
  readonly beatOffsetMs: number;
  /** Integrated loudness in LUFS. */
  readonly loudness: number;
  /** From the darkest to the brightest colour of the cover. */
  readonly colors: readonly string[];
  readonly cover: 'square' | 'wide' | 'none';
  readonly language: Language;
  /** Four lines each, sung in the grooves one after the other; the hook is sung in breaks and drops. */
  readonly verses: readonly (readonly string[])[];
  readonly hook: readonly string[];
}

export interface Song extends Omit<Recipe, 'key'> {
  readonly key: Key;
  /** The file's name as a library lists it. */
  readonly trackName: string;
  readonly durationMs: number;
  /** Without gaps from the first beat to the last bar's end; after it the sound only fades. */
  readonly sections: readonly Section[];
  /** Empty for an instrumental. */
  readonly lyrics: readonly LyricsLine[];
}

export const BARS_PER_PHRASE = 8;
const FADE_MS = 2800;
const notes = ['C', 'C#', 'D', 'Eb', 'E', 'F', 'F#', 'G', 'Ab', 'A', 'Bb', 'B'];

export function keyOf(name: string): Key {
  const minor = name.endsWith('m');
  const tonic = notes.indexOf(minor ? name.slice(0, -1) : name);
  if (tonic < 0) throw new Error(`Unknown key: ${name}`);
  const fifths = ((minor ? tonic + 3 : tonic) * 7) % 12;
  return { name, camelot: `${((fifths + 7) % 12) + 1}${minor ? 'A' : 'B'}`, tonic, minor };
}

function linesSungIn(
  type: SectionType,
  recipe: Recipe,
  phrase: number,
  versesSung: number,
): readonly string[] {
  if (type === 'groove') return recipe.verses[versesSung] ?? [];
  if (type === 'break') return phrase === 0 ? recipe.hook : [];
  return type === 'drop' && phrase === 1 ? recipe.hook.slice(0, 2) : [];
}

export function composed(recipe: Recipe): Song {
  const beatMs = 60_000 / recipe.bpm;
  const phraseMs = BARS_PER_PHRASE * 4 * beatMs;
  const sections: Section[] = [];
  const lyrics: LyricsLine[] = [];
  let phrases = 0;
  let versesSung = 0;
  for (const [type, length] of recipe.form) {
    const startOf = (phrase: number) => recipe.beatOffsetMs + (phrases + phrase) * phraseMs;
    for (let phrase = 0; phrase < length; phrase++) {
      const lines = linesSungIn(type, recipe, phrase, versesSung);
      if (type === 'groove') versesSung += 1;
      for (const [i, text] of lines.entries())
        lyrics.push(singLine(text, recipe.language, startOf(phrase) + i * 8 * beatMs, 8, beatMs));
    }
    sections.push({ type, startMs: Math.round(startOf(0)), endMs: Math.round(startOf(length)) });
    phrases += length;
  }
  return {
    ...recipe,
    key: keyOf(recipe.key),
    trackName: `${recipe.artist} - ${recipe.title}.flac`,
    durationMs: Math.round(recipe.beatOffsetMs + phrases * phraseMs + FADE_MS),
    sections,
    lyrics,
  };
}

const recipes: readonly Recipe[] = [
  {
    id: 'salz-auf-den-scheiben',
    artist: 'Marlene Wattenrand',
    title: 'Salz auf den Scheiben',
    album: 'Zimmer mit Deich',
    year: 2021,
    genre: 'Akustik',
    style: 'ballad',
    bpm: 84,
    key: 'F',
    chords: [0, 4, 0, 3],
    form: [
      ['intro', 1],
      ['groove', 2],
      ['break', 1],
      ['build', 1],
      ['drop', 1],
      ['break', 1],
      ['drop', 1],
      ['outro', 1],
    ],
    beatOffsetMs: 240,
    loudness: -15.5,
    colors: ['#e9dfcf', '#f6efe2', '#fffdf8', '#ffffff'],
    cover: 'square',
    language: 'de',
    verses: [
      [
        'Der Wind schreibt Salz auf unsre Scheiben',
        'Ich koche Tee für einen, der nicht kommt',
        'Die Möwen wollen auch nicht bleiben',
        'Das Licht am Hafen ist verstummt',
      ],
      [
        'Dein Mantel hängt noch an der Treppe',
        'Er riecht nach Regen und nach Teer',
        'Ich zähle jede kleine Welle',
        'Und jede trägt ein Stück von dir hierher',
      ],
    ],
    hook: [
      'Komm, wenn die Flut geht, komm nach Haus',
      'Ich lass die Lampe an für dich',
      'Das Meer macht alle Lichter aus',
      'Nur dieses eine nicht',
    ],
  },
  {
    id: 'wechselgeld',
    artist: 'Kiosk Nordost',
    title: 'Wechselgeld',
    album: 'Bis der Rollladen fällt',
    year: 2019,
    genre: 'Hip-Hop',
    style: 'hipHop',
    bpm: 92,
    key: 'Dm',
    chords: [0, 0, 3, 0],
    form: [
      ['intro', 1],
      ['groove', 2],
      ['break', 1],
      ['build', 1],
      ['drop', 1],
      ['break', 1],
      ['drop', 2],
      ['outro', 1],
    ],
    beatOffsetMs: 60,
    loudness: -10.5,
    colors: ['#1d1a16', '#7a3b1d', '#e0a030', '#f7e7b0'],
    cover: 'square',
    language: 'de',
    verses: [
      [
        'Halb vier am Fenster, Kaffee schwarz, die Straße noch leer',
        'Der Bus hat wieder mal Verspätung, doch ich hab es nicht schwer',
        'Zwei Brötchen, eine Zeitung und ein Spruch für den Weg',
        'Ich kenne alle Namen hier, weil keiner sie versteckt',
      ],
      [
        'Die Alte aus dem Dritten zahlt mit Knöpfen und Charme',
        'Der Junge mit der Mütze hält die Tauben im Arm',
        'Ich schreib es auf den Deckel und vergess es bis Mai',
        'Wer hier nichts in der Tasche hat, ist trotzdem dabei',
      ],
    ],
    hook: [
      'Behalt dein Wechselgeld, ich nehm den Augenblick',
      'Die Stadt gibt sowieso nie alles zurück',
      'Behalt dein Wechselgeld, der Morgen ist frei',
      'Um sechs geht die Sonne an der Kasse vorbei',
    ],
  },
  {
    id: 'paper-lanterns-downstairs',
    artist: 'Velvet Tramline',
    title: 'Paper Lanterns Downstairs',
    album: 'Last Stop, Sunroom',
    year: 2023,
    genre: 'Synth-Pop',
    style: 'synthPop',
    bpm: 104,
    key: 'Bm',
    chords: [0, 5, 0, 6],
    form: [
      ['intro', 1],
      ['groove', 2],
      ['break', 1],
      ['build', 1],
      ['drop', 2],
      ['break', 1],
      ['drop', 1],
      ['outro', 1],
    ],
    beatOffsetMs: 180,
    loudness: -11.5,
    colors: ['#1b1036', '#7b2a8c', '#ff5f8f', '#ffd0a6'],
    cover: 'square',
    language: 'en',
    verses: [
      [
        'You left your records in the hall',
        'They hum a little when it rains',
        'A string of lanterns on the wall',
        'Is all the summer that remains',
      ],
      [
        'I learned the stairs by heart at night',
        'The seventh always gives me away',
        'You never needed any light',
        'You had a word for every grey',
      ],
    ],
    hook: [
      'Paper lanterns, burning slow',
      'Down the stairs where nobody goes',
      'Paper lanterns, let me know',
      'If you are coming home',
    ],
  },
  {
    id: 'hinterhoftanz',
    artist: 'Onkel Kupferdraht',
    title: 'Hinterhoftanz',
    album: 'Strom aus der Dose',
    year: 2017,
    genre: 'Funk',
    style: 'funk',
    bpm: 110,
    key: 'Gm',
    chords: [0, 3, 0, 3, 0, 3, 5, 4],
    form: [
      ['intro', 1],
      ['groove', 2],
      ['break', 1],
      ['build', 1],
      ['drop', 2],
      ['break', 1],
      ['drop', 2],
      ['outro', 1],
    ],
    beatOffsetMs: 0,
    loudness: -13,
    colors: ['#12312e', '#1f7a5c', '#f2b632', '#fff3c4'],
    cover: 'wide',
    language: 'de',
    verses: [
      [
        'Der Hausmeister kehrt im Takt',
        'Die Wäsche winkt vom vierten Stock',
        'Wer hat die Stühle rausgebracht',
        'Die Nachbarin im roten Rock',
      ],
      [
        'Die Katze wippt auf ihrem Tonnenrand',
        'Der Postbote vergisst die Zeit',
        'Wir haben Kabel in der Hand',
        'Und bis zum Morgen ist es weit',
      ],
    ],
    hook: [
      'Komm in den Hof und tanz',
      'Der Boden hält das aus',
      'Komm in den Hof und tanz',
      'Wir holen alle raus',
    ],
  },
  {
    id: 'neon-umbrella-weather',
    artist: 'Velvet Tramline',
    title: 'Neon Umbrella Weather',
    album: 'Last Stop, Sunroom',
    year: 2023,
    genre: 'Synth-Pop',
    style: 'synthPop',
    bpm: 118,
    key: 'D',
    chords: [0, 4, 5, 3],
    form: [
      ['intro', 1],
      ['groove', 2],
      ['break', 1],
      ['build', 1],
      ['drop', 2],
      ['groove', 1],
      ['break', 1],
      ['drop', 2],
      ['outro', 1],
    ],
    beatOffsetMs: 95,
    loudness: -10,
    colors: ['#06202e', '#0a7fa0', '#39e0c8', '#f4ff9c'],
    cover: 'square',
    language: 'en',
    verses: [
      [
        'The forecast says it pours till June',
        'The gutters sing in minor keys',
        'We bought umbrellas like balloons',
        'And let them take us where they please',
      ],
      [
        'A taxi wrote our names in foam',
        'The tram went under like a whale',
        'You said the long way is a home',
        'I said the rain is just the mail',
      ],
      [
        'Tomorrow they will sweep the square',
        'And fold the puddles into drawers',
        'I keep a thunder cloud to wear',
        'For when the sun forgets the doors',
      ],
    ],
    hook: [
      'It is neon umbrella weather',
      'Every street is a river of light',
      'We get wet and it gets better',
      'Stay out with me tonight',
    ],
  },
  {
    id: 'treppenhauslicht',
    artist: 'Tilda Quarzberg',
    title: 'Treppenhauslicht',
    album: 'Drei Minuten hell',
    year: 2022,
    genre: 'Deep House',
    style: 'deepHouse',
    bpm: 122,
    key: 'Am',
    chords: [0, 3, 0, 4],
    form: [
      ['intro', 2],
      ['groove', 2],
      ['break', 1],
      ['build', 1],
      ['drop', 2],
      ['groove', 1],
      ['break', 1],
      ['drop', 2],
      ['outro', 2],
    ],
    beatOffsetMs: 35,
    loudness: -12,
    colors: ['#020203', '#07080c', '#0d1018', '#1a2030'],
    cover: 'square',
    language: 'de',
    verses: [
      [
        'Drei Minuten hell, dann wieder Nacht',
        'Ich steh auf halber Treppe still',
        'Wer hat den Schalter ausgedacht',
        'Der nie so lange will wie ich es will',
      ],
      [
        'Im zweiten Stock läuft leise Bass',
        'Im dritten lacht ein fremdes Glas',
        'Ich kenn die Tür, ich kenn das Schloss',
        'Ich weiß nur nicht mehr, was ich hier vergaß',
      ],
    ],
    hook: [
      'Mach noch mal Licht',
      'Mach noch mal Licht für mich',
      'Ich find dein Gesicht',
      'Im Dunkeln nicht',
    ],
  },
  {
    id: 'borrowed-balcony',
    artist: 'Halogen Picnic',
    title: 'Borrowed Balcony',
    album: 'Leave the Oven On',
    year: 2024,
    genre: 'House',
    style: 'house',
    bpm: 126,
    key: 'Em',
    chords: [0, 5, 0, 6],
    form: [
      ['intro', 2],
      ['groove', 2],
      ['break', 1],
      ['build', 1],
      ['drop', 2],
      ['break', 1],
      ['build', 1],
      ['drop', 2],
      ['outro', 1],
    ],
    beatOffsetMs: 12,
    loudness: -9.5,
    colors: ['#3a0d12', '#c2361c', '#ff9a2e', '#ffe9a8'],
    cover: 'square',
    language: 'en',
    verses: [
      [
        'Somebody gave me the key to the sky',
        'Four little tiles and a chair',
        'Half of the city is passing me by',
        'Half of it waves from down there',
      ],
      [
        'I water the basil, I borrow the view',
        'I owe it a song by the dawn',
        'The owner is somewhere in Timbuktu too',
        'I promise I will be gone',
      ],
    ],
    hook: [
      'On a borrowed balcony',
      'Nobody is looking for me',
      'On a borrowed balcony',
      'I can hear the whole street breathe',
    ],
  },
  {
    id: 'kitchen-at-four',
    artist: 'Halogen Picnic',
    title: 'Kitchen at Four',
    album: 'Leave the Oven On',
    year: 2024,
    genre: 'House',
    style: 'house',
    bpm: 128,
    key: 'C',
    chords: [0, 5, 0, 3],
    form: [
      ['intro', 2],
      ['groove', 2],
      ['break', 1],
      ['build', 1],
      ['drop', 2],
      ['groove', 1],
      ['break', 1],
      ['build', 1],
      ['drop', 2],
      ['outro', 2],
    ],
    beatOffsetMs: 310,
    loudness: -9,
    colors: ['#20304f', '#e8505b', '#f9d56e', '#fdf6e3'],
    cover: 'square',
    language: 'en',
    verses: [
      [
        'All the good people end up by the sink',
        'Talking to spoons and the moon',
        'Somebody fries us the end of the ink',
        'Somebody hums out of tune',
      ],
      [
        'The party moved in where the kettle is warm',
        'The speaker is lost in the flour',
        'We are the calm, and the calm is the storm',
        'Give us another half hour',
      ],
    ],
    hook: [
      'Kitchen at four, kitchen at four',
      'Everyone dance on the tiles',
      'Kitchen at four, open the door',
      'You can be heard for miles',
    ],
  },
  {
    id: 'drehstromballett',
    artist: 'Umspannwerk Sieben',
    title: 'Drehstromballett',
    album: 'Drehstromballett',
    year: 2020,
    genre: 'Techno',
    style: 'techno',
    bpm: 133,
    key: 'F#m',
    chords: [0, 0, 0, 5],
    form: [
      ['intro', 2],
      ['groove', 3],
      ['break', 1],
      ['build', 1],
      ['drop', 3],
      ['break', 1],
      ['build', 1],
      ['drop', 2],
      ['outro', 2],
    ],
    beatOffsetMs: 0,
    loudness: -8.5,
    colors: ['#0b0b0d', '#35383f', '#9aa3ad', '#f2ff3d'],
    cover: 'none',
    language: 'de',
    verses: [],
    hook: [],
  },
  {
    id: 'above-the-weather-line',
    artist: 'Aurelia Fernweg',
    title: 'Above the Weather Line',
    album: 'Window Seat Hymns',
    year: 2018,
    genre: 'Trance',
    style: 'trance',
    bpm: 138,
    key: 'C#m',
    chords: [0, 5, 0, 6],
    form: [
      ['intro', 2],
      ['groove', 2],
      ['break', 2],
      ['build', 1],
      ['drop', 2],
      ['break', 1],
      ['build', 1],
      ['drop', 2],
      ['outro', 2],
    ],
    beatOffsetMs: 150,
    loudness: -9,
    colors: ['#0d1440', '#3456d1', '#8fd3ff', '#ffffff'],
    cover: 'square',
    language: 'en',
    verses: [
      [
        'Row nineteen and the engines hum',
        'The coast is a line of thread',
        'I fold the place that I come from',
        'And lay it under my head',
      ],
      [
        'The clouds are fields without a fence',
        'The sun comes up from below',
        'And nothing down there makes more sense',
        'Than all the things I let go',
      ],
    ],
    hook: [
      'Take me above the weather line',
      'Where every morning is wide',
      'I leave the thunder far behind',
      'I see the other side',
    ],
  },
  {
    id: 'konfetti-im-getriebe',
    artist: 'Fräulein Sägezahn',
    title: 'Konfetti im Getriebe',
    album: 'Bitte nicht rütteln',
    year: 2016,
    genre: 'Breakbeat',
    style: 'breakbeat',
    bpm: 150,
    key: 'Cm',
    chords: [0, 5, 0, 3],
    form: [
      ['intro', 1],
      ['groove', 2],
      ['break', 1],
      ['build', 1],
      ['drop', 2],
      ['groove', 1],
      ['break', 1],
      ['build', 1],
      ['drop', 2],
      ['outro', 1],
    ],
    beatOffsetMs: 75,
    loudness: -10,
    colors: ['#2b0a3d', '#e01e7b', '#19d3c5', '#fff04d'],
    cover: 'square',
    language: 'de',
    verses: [
      [
        'Es knirscht so schön im Zahnradhaus',
        'Die Schrauben tanzen aus der Reih',
        'Der Meister zieht den Stecker raus',
        'Wir laufen weiter, eins zwei drei',
      ],
      [
        'Im Ölstand schwimmt ein Luftballon',
        'Die Kette singt ein Kinderlied',
        'Wir sind schon lange auf und davon',
        'Bevor der Chef es sieht',
      ],
    ],
    hook: [
      'Konfetti im Getriebe',
      'Und alles läuft auf Liebe',
      'Konfetti im Getriebe',
      'Wer will, dass es so bliebe',
    ],
  },
  {
    id: 'letters-to-the-tide',
    artist: 'Sublunar Postage',
    title: 'Letters to the Tide',
    album: 'Return to Sea',
    year: 2025,
    genre: 'Drum and Bass',
    style: 'drumAndBass',
    bpm: 174,
    key: 'Bbm',
    chords: [0, 5, 2, 6],
    form: [
      ['intro', 2],
      ['groove', 2],
      ['break', 1],
      ['build', 1],
      ['drop', 3],
      ['break', 1],
      ['build', 1],
      ['drop', 2],
      ['outro', 1],
    ],
    beatOffsetMs: 420,
    loudness: -8,
    colors: ['#04161a', '#0f4c5c', '#5fb49c', '#f4a259'],
    cover: 'square',
    language: 'en',
    verses: [
      [
        'I write it down in sand',
        'And sign it with a shell',
        'The water has no hands',
        'It opens it as well',
      ],
      [
        'The moon collects the post',
        'The lighthouse reads aloud',
        'And what I wanted most',
        'Is raining from a cloud',
      ],
    ],
    hook: [
      'Carry me over, carry me home',
      'Letters to the tide',
      'Nobody answers, nobody knows',
      'What the waves decide',
    ],
  },
];

export const songs: readonly Song[] = recipes.map(composed);
