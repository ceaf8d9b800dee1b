import type { SampleFile } from './cast';

/**
 * A message: the author's first name (empty for the customer), minutes since the previous message, its text, an
 * attached file, and whether sending failed.
 */
type Line = readonly [by: string, minutes: number, text: string, file?: SampleFile | undefined, failed?: true];

/** The part of a conversation that belongs to one task. */
interface Episode {
  /** How long ago the episode started, in days and hours. */
  readonly begins: readonly [days: number, hours: number];
  readonly assigneeName?: string;
  readonly due: readonly [number, number, number?];
  readonly closed?: true;
  readonly lines: readonly Line[];
}

/** Short conversations with a regular customer, who writes every week. */
const smallTalk: readonly (readonly Line[])[] = [
  [
    ['', 0, 'Dobrý den, dnes je internet nějak pomalý.'],
    ['Lucie', 3, 'Dobrý den, podívám se na to.'],
    ['Lucie', 6, 'Restartovala jsem vám router na dálku. Je to lepší?'],
    ['', 4, 'O hodně, díky!'],
  ],
  [
    ['', 0, 'Přišla mi faktura dvakrát. Mám platit obě? 😅'],
    ['Tereza', 5, 'Dobrý den, jen jednu. Druhá byla připomínka, za zmatek se omlouváme.'],
    ['', 1, '👍'],
  ],
  [
    ['', 0, 'Dobrý den, router dnes bliká oranžově.'],
    ['', 1, '', 'photo.png'],
    ['Ann', 4, 'Dobrý den, to si jen stahuje novou verzi. Za deset minut bude zelený.'],
    ['', 12, 'Už je zelený, děkuji'],
    ['Ann', 1, 'Není zač. Hezký den!'],
  ],
  [
    ['', 0, 'Dá se u vás domluvit i pevná linka pro maminku?'],
    ['Jana', 7, 'Dobrý den, dá. Stojí 99 Kč měsíčně a telefon k ní dáme zdarma.'],
    ['', 15, 'Zeptám se jí a ozvu se.'],
    ['Jana', 2, 'Dobře, budeme se těšit.'],
    ['Jana', 1, 'Nabídku posílám i s ceníkem.', 'offer.pdf'],
    ['', 30, 'Děkuji'],
  ],
];
const weekly = (weeks: number): readonly Episode[] =>
  Array.from({ length: weeks }, (_, week) => {
    const days = 70 + 7 * (weeks - week);
    return {
      begins: [days, 3],
      assigneeName: 'Lucie',
      due: [-days, 16],
      closed: true,
      lines: smallTalk[week % smallTalk.length]!,
    };
  });

/** Messenger conversations, keyed by the customer's name. */
export const episodes: Readonly<Record<string, readonly Episode[]>> = {
  'Hana Svobodová': [
    ...weekly(52),
    {
      begins: [64, 3],
      assigneeName: 'Lucie',
      due: [-64, 12],
      closed: true,
      lines: [
        ['', 0, 'Dobrý den, kolik stojí zřízení internetu v bytě?'],
        ['Lucie', 4, 'Dobrý den, zřízení je zdarma, pokud už v domě naše síť je. Na jaké adrese bydlíte?'],
        ['', 2, 'Lidická 12, Brno'],
        ['Lucie', 3, 'Tam síť máme. Technik může přijít už ve čtvrtek.'],
        ['', 1, 'Super, děkuji!'],
      ],
    },
    {
      begins: [9, 5],
      assigneeName: 'Ann',
      due: [-9, 16],
      closed: true,
      lines: [
        ['', 0, 'Dobrý den, ztratila jsem heslo k Wi-Fi 🙈'],
        ['Ann', 2, 'Dobrý den, to se stává. Najdete ho na štítku zespodu routeru.'],
        ['', 5, 'Mám ho, díky moc'],
      ],
    },
    {
      begins: [0, 2],
      assigneeName: 'Ann',
      due: [0, 12, 15],
      lines: [
        ['', 0, 'Dobrý den, stěhuji se o dvě ulice dál. Můžu si internet vzít s sebou?'],
        ['Ann', 6, 'Dobrý den, jistě. Napíšete mi novou adresu?'],
        ['', 3, 'Botanická 48, třetí patro'],
        ['', 1, 'A od kdy by to šlo?'],
        ['', 30, 'Haló? 🙂'],
      ],
    },
  ],
  'Karel Novák': [
    {
      begins: [0, 1],
      assigneeName: 'Ann',
      due: [0, 13, 45],
      lines: [
        ['', 0, 'Hi, my parcel was supposed to come yesterday. Order 4802.'],
        ['', 1, 'The tracking page has not changed since Monday.', 'photo.png'],
      ],
    },
  ],
  'Peter Langley': [
    {
      begins: [1, 4],
      assigneeName: 'Ann',
      due: [1, 11],
      lines: [
        ['', 0, 'Is there a discount if I pay for the whole year?'],
        ['Ann', 9, 'There is: one month free. Shall I change it from the next invoice on?'],
        ['', 45, 'Let me think about it until tomorrow.'],
        ['Ann', 3, 'Of course. I will write to you in the morning.'],
        ['Ann', 90, 'Good morning! Have you decided?', undefined, true],
      ],
    },
  ],
  'Markéta Bílková': [
    {
      begins: [0, 4],
      assigneeName: 'Jana',
      due: [0, 14],
      lines: [
        ['', 0, 'Dobrý den, dorazil vám můj headset?'],
        ['Jana', 12, 'Dobrý den, zatím ne. Jakmile bude tady, dám vědět.'],
        ['', 2, 'Díky'],
      ],
    },
  ],
  'Bohumil Kubát': [
    {
      begins: [0, 1],
      due: [0, 15],
      lines: [['', 0, 'Dobry den, v dilne nejde telefon, jen piska. Muze nekdo prijet?']],
    },
  ],
  'Eliška Rybová': [
    {
      begins: [5, 2],
      assigneeName: 'Lucie',
      due: [-5, 15],
      closed: true,
      lines: [
        ['', 0, 'Dobrý den, terminál na karty se nemůže připojit.'],
        ['Lucie', 3, 'Dobrý den, vypněte ho prosím na minutu ze zásuvky.'],
        ['', 4, 'Už jede, děkuji!'],
      ],
    },
  ],
};

/** Replies of simulated customers. */
export const replies = [
  'Great, thank you!',
  'Děkuji, to mi pomohlo.',
  'OK, and how long will it take?',
  'Perfect 👍',
  'Ještě se chci zeptat: platí to i pro druhou pobočku?',
  'Understood. Have a nice day!',
];
