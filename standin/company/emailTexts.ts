import type { SampleFile } from './cast';
import { officeEmail, phoneEmail, replyThreadEmail } from './customerMails';

/** An attached file. HTML e-mails refer to an attached picture by its content id. The default id is the file name. */
type SampleAttachment = SampleFile | readonly [SampleFile, contentId: string];
/** An e-mail: the author's first name (empty for the customer), its age in hours, its text and its attachments. */
export type SampleEmail = readonly [
  by: string,
  hours: number,
  body: string,
  files?: readonly SampleAttachment[],
  failed?: true,
];

export interface Thread {
  readonly subject: string;
  readonly from: string;
  readonly account: string;
  /** Another customer, who gets a copy of every e-mail. */
  readonly cc?: string;
  readonly emails: readonly SampleEmail[];
  /** First name of the assignee. Without one, the task is unassigned. */
  readonly assigneeName?: string;
  /** Days from today, hour and minute. */
  readonly due: readonly [number, number, number?];
  readonly closed?: true;
}

const p = (...paragraphs: readonly string[]) => paragraphs.map((text) => `<p>${text}</p>`).join('');

/** A typical newsletter: laid out for wide windows, with a style sheet, a script and a tracking pixel. */
const newsletter = `<html><head><style>
  body { margin: 0; background: #e8f0f2; font-family: Georgia, serif }
  .box { width: 640px; margin: 0 auto; background: #fff }
  .button { display: inline-block; padding: 12px 28px; background: #c2185b; color: #fff; text-decoration: none }
</style></head><body onload="alert('Hello')">
<table class="box" width="640" cellpadding="24"><tr><td colspan="2" bgcolor="#00695c">
  <h1 style="color:#fff">Jaro u moře</h1></td></tr>
<tr><td><img src="cid:image1" width="280" alt="Pláž"></td><td><h2>Istrie od 7 990 Kč</h2>
  <p>Osm dní, polopenze, doprava <b>zdarma</b> do konce týdne.</p></td></tr>
<tr><td><img src="cid:image10" width="280" alt="Plán hotelu"></td><td><h2>Hotel s výhledem</h2>
  <p>Pokoje 12 až 18 mají balkon.</p></td></tr>
<tr><td colspan="2" align="center"><a class="button" href="https://www.example.com/istrie?from=mail">Chci na dovolenou</a></td></tr>
<tr><td colspan="2"><small>Nechcete naše novinky? <a href="https://www.example.com/odhlasit">Odhlásit</a></small></td></tr>
</table><img src="https://www.example.com/seen.gif" width="1" height="1"><script>location.href = 'https://www.example.com'</script>
</body></html>`;

/**
 * The format of an e-mail follows from its first character: "<" means HTML, "#" Markdown, anything else plain text. The
 * text "(private)" stands for an e-mail whose content is hidden.
 */
export const threads: readonly Thread[] = [
  {
    subject: 'Internet drops every evening',
    from: 'Sarah Whitfield',
    account: 'care@example.com',
    assigneeName: 'Ann',
    due: [0, 10, 30],
    emails: [
      [
        '',
        43,
        p(
          'Hello,',
          'since last week our connection at Tabernacle Street goes down almost every evening <b>around six</b>, for ten to fifteen minutes. The router shows a red light meanwhile:',
          '<img src="cid:photo.png" width="320" alt="The router">',
          'We host client presentations at that time, so this is rather embarrassing. Could somebody look into it?',
          'Kind regards,<br>Sarah Whitfield<br>Blackwood Interiors',
        ),
        ['photo.png'],
      ],
      [
        'Petr',
        40,
        p(
          'Dear Ms Whitfield,',
          'thank you for the picture. The line itself looks fine from here, so the router restarts by itself. May I update its software tonight at 22:00? It takes five minutes.',
          'Petr Dvořák, Technical support',
        ),
      ],
      ['', 39, p('Tonight at ten is perfect, thank you.', 'Sarah')],
      [
        '',
        3,
        p(
          'Hello again,',
          'yesterday it was down from 18:04 to 18:21, so the update has not helped. Can we please have a new router? We have another presentation <b>on Thursday</b>.',
          'Sarah',
        ),
      ],
    ],
  },
  {
    subject: 'Chybná částka na faktuře 2025-0318',
    from: 'Dana Pátková',
    account: 'billing@example.com',
    assigneeName: 'Ann',
    due: [0, 11],
    emails: [
      [
        '',
        20,
        p(
          'Dobrý den,',
          'na přiložené faktuře nám účtujete pevnou adresu (150 Kč), kterou jsme v březnu zrušili. Prosím o opravu a nový doklad.',
          'S pozdravem<br>Dana Pátková',
        ),
        ['invoice-2025-0318.pdf'],
      ],
      ['', 2, p('Ještě doplním: splatnost je tento pátek, ráda bych to měla do té doby v účetnictví. Děkuji!')],
    ],
  },
  {
    subject: 'Order 4711: two phones missing',
    from: 'Thomas Finch',
    account: 'care@example.com',
    assigneeName: 'Ann',
    due: [0, 13, 15],
    emails: [
      [
        '',
        7,
        'Hi there,\n\nthe parcel with our desk phones arrived this morning, but there are 23 phones in it, not 25. The delivery note says 25.\n\nCould you send the other two?\n\nThomas Finch\nHarbour & Finch Publishing',
      ],
      [
        'Jana',
        6,
        'Dear Mr Finch,\n\nI am sorry about that. I am asking the warehouse and will write again before noon.\n\nJana Malá',
      ],
      ['', 1, 'Thanks. No rush with them, just do not forget us :)\n\nThomas'],
    ],
  },
  {
    subject: 'Poptávka: Wi-Fi pro kongresový sál',
    from: 'Roman Hrubý',
    account: 'care@example.com',
    assigneeName: 'Ann',
    due: [0, 15],
    emails: [
      [
        '',
        28,
        p(
          'Dobrý den,',
          'na podzim otevíráme nový kongresový sál pro 180 lidí a potřebujeme v něm spolehlivou Wi-Fi. V příloze posílám plán podlaží a seznam místností.',
          '<img src="cid:floor-plan.png" width="480" alt="Plán podlaží">',
          'Kdy by se mohl někdo přijet podívat?',
          'Roman Hrubý, Hotel Morava',
        ),
        ['floor-plan.png', 'requirements.csv'],
      ],
      [
        'Martin',
        26,
        p(
          'Dobrý den, pane Hrubý,',
          'děkujeme za poptávku. Kolega Marek Krejčí u vás může být ve středu v 10 hodin. Předběžnou nabídku přikládám.',
          'Martin Novotný, Sales',
        ),
        ['offer.pdf'],
      ],
      ['', 5, p('Středa v 10 nám vyhovuje. Nabídka vypadá dobře, jen prosím rozepsat instalaci zvlášť.', 'R. H.')],
    ],
  },
  {
    subject: 'Jaro u moře: sleva jen do neděle!',
    from: 'Lenka Majerová',
    account: 'care@example.com',
    assigneeName: 'Ann',
    due: [0, 18],
    emails: [
      [
        '',
        8,
        newsletter,
        [
          ['photo.png', 'image1'],
          ['floor-plan.png', 'image10'],
        ],
      ],
    ],
  },
  {
    subject: 'Internet na chatu',
    from: 'Karel Novák',
    account: 'care@example.com',
    assigneeName: 'Ann',
    due: [0, 16],
    emails: [['', 3, phoneEmail, [['IMG_2041.png', '9B1F6C52-44D0-4E1A-8F0B-2C7A51D3E6F0-L0-001']]]],
  },
  {
    subject: 'Phone bill for March',
    from: 'Thomas Finch',
    account: 'billing@example.com',
    assigneeName: 'Ann',
    due: [0, 16, 15],
    emails: [['', 5, officeEmail]],
  },
  {
    subject: 'Re: Re: Výměna telefonů v hotelu',
    from: 'Ivana Veselá',
    account: 'care@example.com',
    assigneeName: 'Ann',
    due: [0, 12, 45],
    emails: [['', 2, replyThreadEmail]],
  },
  {
    subject: '',
    from: 'Thomas Finch',
    account: 'billing@example.com',
    assigneeName: 'Ann',
    due: [0, 17, 15],
    emails: [['', 6, '', ['']]],
  },
  {
    subject: 'Termín montáže v pátek',
    from: 'Stanislav Pilař',
    account: 'care@example.com',
    cc: 'Ivana Veselá',
    assigneeName: 'Ann',
    due: [1, 8],
    emails: [
      ['', 98, 'Dobrý den, kdy v pátek přijedou technici? Musím jim otevřít bránu. Pilař'],
      ['Ann', 97, 'Dobrý den, mezi osmou a devátou.\n\nAnn Baker'],
      ['', 96, 'V osm se tam sype beton. Šlo by to v deset?'],
      ['Ann', 95, 'Ptám se jich.'],
      ['Marek', 93, 'Dobrý den, v deset to jde. Kolik je tam pater?\n\nMarek Krejčí'],
      ['', 92, 'Zatím dvě :-) Příští měsíc čtyři.'],
      ['Marek', 91, 'Pak tam dáme silnější vysílač. Je v přízemí zásuvka?'],
      ['', 75, 'Je, ale na klíč. Má ho mistr Dlouhý.'],
      ['Marek', 74, 'Dobře, číslo na něj prosím.'],
      ['', 73, '(private)'],
      ['Ann', 50, 'Dobrý den, potvrzuji pátek v deset.\n\nAnn Baker'],
      ['', 49, 'Děkuji.'],
      ['', 26, 'Ještě jedna věc: kde mohou technici zaparkovat? U brány je zákaz.'],
      ['Ann', 25, 'Stačí jim místo na vyložení, pak odjedou. Plánek přikládám.', ['floor-plan.png']],
      ['', 4, 'Výborně. Budu tam od půl desáté.'],
    ],
  },
  {
    subject: 'Your new phone numbers',
    from: 'Milan Sýkora',
    account: 'care@example.com',
    assigneeName: 'Ann',
    due: [0, 14, 45],
    emails: [
      ['', 24, 'Dobrý den, můžete mi poslat nová čísla do naší kanceláře? Sýkora'],
      ['Ann', 2, p('Dobrý den,', 'čísla jsou v příloze.', 'Ann Baker, Customer care'), ['requirements.csv'], true],
    ],
  },
  {
    subject: 'Moving office in two weeks',
    from: 'Rachel Moore',
    account: 'care@example.com',
    assigneeName: 'Ann',
    due: [1, 9, 30],
    emails: [
      [
        '',
        25,
        '# Our move\n\nHello,\n\nwe are moving to **2 Cedar Lane** and would like to keep:\n\n- all four phone numbers\n- the internet connection, at 500 Mbit/s or more\n- the door phone\n\nThe old office closes on the last day of the month. Details are on https://cedar-lane-clinic.example/move.\n\nRachel Moore',
      ],
    ],
  },
  {
    subject: 'Reklamace: rozbitý headset',
    from: 'Markéta Bílková',
    account: 'complaints@example.com',
    assigneeName: 'Ann',
    due: [0, 16, 45],
    emails: [
      [
        '',
        30,
        'Dobrý den, headset koupený u vás v lednu přestal po třech měsících hrát na pravé ucho. Fotku přikládám. Markéta Bílková',
        ['photo.png'],
      ],
      [
        'Lucie',
        29,
        'Dobrý den,\n\nto nás mrzí. Pošlete nám ho prosím na adresu Lidická 40, Brno, vyměníme ho obratem.\n\nLucie Horáková',
      ],
      ['', 4, 'Odesláno dnes ráno. Děkuji za rychlé jednání!'],
    ],
  },
  {
    subject: 'Contract for the next two years',
    from: 'Peter Langley',
    account: 'care@example.com',
    assigneeName: 'Ann',
    due: [2, 12],
    emails: [
      [
        'Ann',
        76,
        p(
          'Dear Mr Langley,',
          'your contract ends next month. I am attaching the new one, with the same price and twice the speed.',
          'Ann Baker, Customer care',
        ),
        ['contract.pdf'],
      ],
      ['', 50, p('Dear Ann,', 'thank you, that looks fair. I will sign it after my holiday, on Friday.', 'Peter')],
    ],
  },
  {
    subject: 'Výpadek včera večer',
    from: 'Lenka Majerová',
    account: 'support@example.com',
    assigneeName: 'Petr',
    due: [0, 10],
    emails: [
      [
        '',
        14,
        p(
          'Dobrý den,',
          'včera od osmi do devíti nešel internet ani telefony. Šlo o plánovanou odstávku? Nedostali jsme žádnou zprávu.',
          'Lenka Majerová',
        ),
      ],
    ],
  },
  {
    subject: 'Telefonnummer mitnehmen',
    from: 'Jürgen Albrecht',
    account: 'care@example.com',
    assigneeName: 'Tereza',
    due: [0, 14, 30],
    emails: [
      [
        '',
        9,
        'Guten Tag,\n\nkönnen wir unsere Nummer aus Dresden zu Ihnen mitnehmen, und wie lange dauert das?\n\nMit freundlichen Grüßen\nJürgen Albrecht',
      ],
    ],
  },
  {
    subject: 'Nefunguje fax',
    from: 'Anna Krejcarová',
    account: 'support@example.com',
    due: [0, 15, 30],
    emails: [['', 2, 'Dobrý den, od rána nám nejde posílat faxy pojišťovně. Prosíme o pomoc. Sestra Krejcarová']],
  },
  {
    subject: 'Invoice copy needed',
    from: 'Thomas Finch',
    account: 'billing@example.com',
    due: [1, 10],
    emails: [['', 1, 'Hello, could you send me a copy of the March invoice? Our accountant has lost it. T. Finch']],
  },
  {
    subject: 'Nabídka kancelářských telefonů',
    from: 'Stanislav Pilař',
    account: 'sales@example.com',
    assigneeName: 'Jakub',
    due: [0, 12, 30],
    emails: [
      ['', 50, 'Dobrý den, prosím o nabídku na 12 telefonů do stavebních buněk. Musí vydržet prach. Pilař'],
      [
        'Jakub',
        47,
        p('Dobrý den,', 'nabídku přikládám. Odolné modely jsou skladem.', 'Jakub Černý, Sales'),
        ['offer.pdf'],
      ],
    ],
  },
  {
    subject: 'Děkujeme!',
    from: 'Milena Kadlecová',
    account: 'care@example.com',
    assigneeName: 'Ann',
    due: [-1, 15],
    closed: true,
    emails: [
      [
        '',
        52,
        p(
          'Milá paní Baker,',
          'telefony fungují ve všech třídách a děti vám namalovaly obrázek. Děkujeme za trpělivost!',
          '<img src="cid:photo.png" width="360" alt="Obrázek">',
          'Milena Kadlecová, Základní škola Kolín',
        ),
        ['photo.png'],
      ],
      ['Ann', 50, p('Milá paní ředitelko,', 'obrázek už visí v naší kuchyňce. Mějte se hezky!', 'Ann Baker')],
    ],
  },
  {
    subject: 'Slow connection in the surgery',
    from: 'Rachel Moore',
    account: 'support@example.com',
    assigneeName: 'James',
    due: [-2, 11],
    closed: true,
    emails: [
      ['', 80, 'Hello, the connection in the surgery is slow since the weekend. Rachel Moore'],
      ['James', 78, 'Dear Ms Moore,\n\na cable was loose in the cabinet. It is fast again.\n\nJames Cooper'],
      ['', 77, 'It is, thank you!'],
    ],
  },
  {
    subject: 'Změna fakturační adresy',
    from: 'Jiří Vlk',
    account: 'billing@example.com',
    assigneeName: 'Alena',
    due: [-3, 10],
    closed: true,
    emails: [
      ['', 100, 'Dobrý den, od dubna prosím posílejte faktury na Mlýnská 4, Třebíč. Vlk'],
      ['Alena', 97, 'Dobrý den, adresu jsme změnili. Alena Navrátilová'],
    ],
  },
];
