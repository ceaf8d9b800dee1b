/** Sample e-mails with the HTML of typical mail programs: much markup around little text. */

/** An e-mail from a phone, with a full-size picture that has no `width` or `height`. */
export const phoneEmail = `<html><head><meta http-equiv="content-type" content="text/html; charset=utf-8"></head><body dir="auto">
<div dir="ltr">Dobrý den,</div><div dir="ltr"><br></div>
<div dir="ltr">jsme na chatě a posílám výhled ze střechy směrem k&nbsp;vašemu vysílači. Kopec vlevo je asi 3&nbsp;km daleko. Půjde sem internet zavést, nebo bude vadit les?</div>
<div dir="ltr"><br></div><div dir="ltr"><img src="cid:9B1F6C52-44D0-4E1A-8F0B-2C7A51D3E6F0-L0-001" alt="IMG_2041.png"></div><div dir="ltr"><br></div>
<div dir="ltr">Karel Novák<br><br>Odesláno z&nbsp;iPhonu</div></body></html>`;

const paragraph = (text: string) => `<p class=MsoNormal>${text}<o:p></o:p></p>`;
const row = (cells: string) =>
  `<tr style='height:15.0pt'>${cells
    .split(' | ')
    .map(
      (cell) =>
        `<td width=96 nowrap valign=bottom style='width:72.0pt;border:solid windowtext 1.0pt;padding:0cm 3.5pt 0cm 3.5pt'>${paragraph(cell)}</td>`,
    )
    .join('')}</tr>`;
const rows = [
  '<b>Extension</b> | <b>Name</b> | <b>Department</b> | <b>Phone</b> | <b>Calls in March</b> | <b>Minutes</b> | <b>Price per minute</b> | <b>Billed</b>',
  '201 | Thomas Finch | Management | Desk | 184 | 611 | &pound;0.02 | &pound;12.22',
  '202 | Priya Nair | Editorial | Desk | 97 | 340 | &pound;0.02 | &pound;6.80',
  '203 | Colin Marsh | Sales | Mobile | 412 | 1,905 | &pound;0.20 | &pound;381.00',
  '204 | <i>nobody</i> | Warehouse | Desk | 36 | 58 | &pound;0.02 | &pound;1.16',
];

/** An e-mail from an office program, with cells of a spreadsheet and a company footer. */
export const officeEmail = `<html xmlns:o="urn:schemas-microsoft-com:office:office"><head><style><!--
p.MsoNormal { margin: 0cm; font-size: 11.0pt; font-family: "Calibri", sans-serif }
a:link { color: #0563C1 }
--></style><!--[if gte mso 9]><xml><o:PixelsPerInch>96</o:PixelsPerInch></xml><![endif]--></head>
<body lang=EN-GB link="#0563C1"><div class=WordSection1>
${paragraph('Hello,')}${paragraph('&nbsp;')}
${paragraph('could you check line&nbsp;203 in the table below? Colin&rsquo;s minutes are billed at ten times the price of everybody else&rsquo;s &ndash; we thought mobiles were included.')}
${paragraph('&nbsp;')}<table class=MsoNormalTable border=0 cellspacing=0 cellpadding=0 width=768 style='width:576.0pt;border-collapse:collapse'>
${rows.map(row).join('\n')}</table>${paragraph('&nbsp;')}${paragraph('Kind regards,')}${paragraph('&nbsp;')}
<table class=MsoNormalTable border=0 cellspacing=0 cellpadding=0 width=650 style='width:487.5pt'><tr>
<td width=170 style='width:127.5pt'>${paragraph('<img width=150 height=56 src="https://www.harbour-finch.example/logo.png" alt="Harbour &amp; Finch">')}</td>
<td width=480 style='width:360.0pt;border-left:solid #1F3864 1.5pt;padding:0cm 0cm 0cm 11.25pt'>
${paragraph('<b>Thomas Finch</b><br>Partner, Harbour &amp; Finch Publishing<br>44 Wharf Road, Bristol BS1 6JN &bull; <a href="https://www.harbour-finch.example">www.harbour-finch.example</a>')}</td></tr></table>
${paragraph("<span style='font-size:8.0pt;color:gray'>This e-mail is confidential. If it was not meant for you, please delete it and tell us. Think of the trees before you print it.</span>")}
</div></body></html>`;

/** The replies in one e-mail, newest first. Each reply quotes all older ones, nested one level deeper. */
const answers: readonly (readonly [heading: string, text: string])[] = [
  [
    '',
    'Dobrý den,<br><br>tak bych to udělala podle pana Hrubého: recepce i&nbsp;restaurace v&nbsp;pondělí 14., pokoje až v&nbsp;úterý. Potvrdíte nám to, prosím?<br><br>Děkuji, Ivana Veselá',
  ],
  [
    'po 7. 4. v 16:12, Roman Hrubý napsal:',
    'Ivano, v pondělí odjíždí ten velký zájezd, takže recepce a restaurace můžou být bez telefonů klidně od desíti. Pokoje ale ne, ty se uklízejí do večera. R.',
  ],
  [
    'po 7. 4. v 15:40, Ivana Veselá napsala:',
    'Pane řediteli, technici se ptají, kdy můžou vyměnit telefony. Trvá to půl dne a&nbsp;nepůjde mezitím volat. Hodí se pondělí?',
  ],
  [
    'po 7. 4. v 14:58, Jasan Networks napsal:',
    'Dobrý den, telefony máme připravené. Výměna trvá asi čtyři hodiny. Který den se vám hodí?<br>Marek Krejčí',
  ],
  [
    'pá 4. 4. v 9:21, Ivana Veselá napsala:',
    'Dobrý den, objednáváme 42 nových telefonů podle nabídky. Staré si prosím odvezte.',
  ],
];
const quote =
  'class="gmail_quote" style="margin:0px 0px 0px 0.8ex;border-left:1px solid rgb(204,204,204);padding-left:1ex"';
export const replyThreadEmail = answers.reduceRight(
  (before, [heading, text]) =>
    heading
      ? `<br><div class="gmail_quote"><div dir="ltr" class="gmail_attr">${heading}<br></div><blockquote ${quote}><div dir="ltr">${text}</div>${before}</blockquote></div>`
      : `<div dir="ltr">${text}</div>${before}`,
  '',
);
