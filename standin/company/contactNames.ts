/** Parses a table with one row per line and columns separated by " | ". */
const table = (text: string) =>
  text
    .trim()
    .split('\n')
    .map((line) => line.trim().split(' | '));

export const companies = table(`
  Hotel Morava | Masarykova 12 | Olomouc | 779 00
  Základní škola Kolín | Prokopa Velikého 633 | Kolín | 280 02
  Pekárna U Mlýna | Mlýnská 4 | Třebíč | 674 01
  Blackwood Interiors | 18 Tabernacle Street | London | EC2A 4DT
  Advokátní kancelář Sýkora | Jugoslávská 21 | Praha 2 | 120 00
  Autoservis Kubát | Plzeňská 188 | Beroun | 266 01
  Lékárna Na Náměstí | náměstí Míru 7 | Litomyšl | 570 01
  Harbour & Finch Publishing | 44 Wharf Road | Bristol | BS1 6JN
  Zubní ordinace Krejcar | Husova 15 | Hradec Králové | 500 03
  Městská knihovna Telč | Hradecká 2 | Telč | 588 56
  Truhlářství Dub a syn | Za Pilou 31 | Jihlava | 586 01
  Penzion Šumava | Železnorudská 90 | Klatovy | 339 01
  Nordwind Logistik | Hafenstraße 8 | Dresden | 01067
  Účetnictví Pátková | Nádražní 5 | Pardubice | 530 02
  Sklárna Jizera | Liberecká 77 | Jablonec nad Nisou | 466 01
  Květinářství Lilie | Komenského 19 | Zlín | 760 01
  Cedar Lane Clinic | 2 Cedar Lane | Cambridge | CB4 1UX
  Restaurace Stará Pošta | Poštovní 1 | Znojmo | 669 02
  Stavební firma Pilíř | Průmyslová 44 | Ostrava | 702 00
  Cestovní agentura Maják | Dlouhá 33 | Praha 1 | 110 00
  Tiskárna Arch | Tovární 12 | Vyškov | 682 01
  Veterinární klinika Tlapka | Zahradní 8 | České Budějovice | 370 01
  Rowan & Pike Architects | 9 Orchard Court | Oxford | OX1 3PS
  Fitness Centrum Pulz | Sportovní 16 | Brno | 602 00
  Mateřská škola Beruška | Lipová 3 | Chrudim | 537 01
  Elektro Hlaváč | Svatoplukova 27 | Prostějov | 796 01
  Pivovar Na Skále | Podskalí 6 | Písek | 397 01
  Divadlo Pod Věží | Věžní 10 | Tábor | 390 01
  Sunnyside Language School | 71 Hill Road | Brighton | BN1 4GW
  Zahradnictví Kopretina | Polní 52 | Mělník | 276 01
  Optika Jasno | Palackého 14 | Mladá Boleslav | 293 01
  Realitní kancelář Klíč | Jiráskova 9 | Karlovy Vary | 360 01
  Obecní úřad Lhota | Lhota 1 | Lhota | 277 14
  Mlékárna Louka | Dolní 88 | Nový Jičín | 741 01
  Hudební škola Allegro | Smetanova 6 | Kutná Hora | 284 01
  Ocean Blue Travel | 5 Quay Street | Plymouth | PL1 2JZ
  Strojírny Válek | Kovářská 120 | Kladno | 272 01
  Kavárna Zrnko | Veveří 38 | Brno | 602 00
  Dopravní podnik Hora | Krušnohorská 3 | Most | 434 01
  Wellness Hotel Pramen | Lázeňská 20 | Luhačovice | 763 26
  Papírnictví Sešit | Riegrova 11 | Turnov | 511 01
  Green Valley Farms | Valley Road 4 | Hereford | HR4 9AR
`);

/** The customers in hand-written tasks, e-mails and conversations. Rows without a company are private persons. */
export const sampleCustomers = table(`
  Female | Ivana Veselá | reception | Hotel Morava
  Male | Roman Hrubý | manager | Hotel Morava
  Female | Milena Kadlecová | headmistress | Základní škola Kolín
  Male | Jiří Vlk | owner | Pekárna U Mlýna
  Female | Sarah Whitfield | office manager | Blackwood Interiors
  Male | Milan Sýkora | lawyer | Advokátní kancelář Sýkora
  Male | Bohumil Kubát | owner | Autoservis Kubát
  Female | Eliška Rybová | pharmacist | Lékárna Na Náměstí
  Male | Thomas Finch | partner | Harbour & Finch Publishing
  Female | Anna Krejcarová | nurse | Zubní ordinace Krejcar
  Male | Zdeněk Dub | owner | Truhlářství Dub a syn
  Male | Jürgen Albrecht | Einkauf | Nordwind Logistik
  Female | Dana Pátková | accountant | Účetnictví Pátková
  Female | Rachel Moore | practice manager | Cedar Lane Clinic
  Male | Stanislav Pilař | site manager | Stavební firma Pilíř
  Female | Lenka Majerová | director | Cestovní agentura Maják
  Male | Karel Novák
  Female | Hana Svobodová
  Male | Peter Langley
  Female | Markéta Bílková
`);

const words = (text: string): readonly string[] => text.split(' ');

export const names = {
  czech: {
    Male: [
      words(
        'Jan Josef Jiří Václav František Miroslav Jaroslav Stanislav Zdeněk Aleš Dalibor Libor Patrik Viktor Matěj',
      ),
      words('Novák Svoboda Dvořák Kolář Kříž Bárta Moravec Holub Kadlec Soukup Polák Hájek Tichý Bureš Konečný Vlček'),
    ],
    Female: [
      words('Marie Hana Lenka Petra Věra Alžběta Daniela Gabriela Jitka Kamila Ludmila Natálie Olga Renata Soňa Šárka'),
      words(
        'Nováková Svobodová Dvořáková Kolářová Křížová Bártová Moravcová Holubová Kadlecová Tichá Burešová Vlčková',
      ),
    ],
  },
  english: {
    Male: [
      words('Andrew Benjamin Charles Edward Henry Jack Matthew Robert Simon William'),
      words('Ashton Barker Collins Fletcher Gibson Hawkins Marsh Norton Parsons Shaw Webb'),
    ],
    Female: [
      words('Alice Caroline Eleanor Grace Hannah Jessica Megan Olivia Rebecca Victoria'),
      words('Ashton Barker Collins Fletcher Gibson Hawkins Marsh Norton Parsons Shaw Webb'),
    ],
  },
} as const;

/** Sample notes about contacts. */
export const notes = [
  'Volat nejlépe dopoledne, odpoledne bývá na stavbě.',
  'Chce faktury posílat jen e-mailem.',
  'Prosí o slevu při prodloužení smlouvy, vrátit se k tomu na podzim.',
  'Má dvě pobočky, router je jen v té hlavní.',
  'Výměna kontaktní osoby: od příštího měsíce jejich nová asistentka.',
  'Byl nespokojený s technikem, příště poslat někoho jiného.',
  'Domluveno: při výpadku volat vždy na mobil, ne na pevnou.',
  'Prefers e-mail over calls.',
  'Asked for a quote for ten more lines, decision in two weeks.',
  'Key customer: answer within the hour.',
  'Uses our phones in three offices, all on one contract.',
  'Do not call on Fridays, the office is closed.',
  'Happy with the new headsets. Could be a reference.',
  'Parking is behind the building, ring at the back door.',
];
