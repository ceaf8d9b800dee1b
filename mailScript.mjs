// Compiles fitPage.web.ts, the script that runs inside the pages of e-mails, into fitPage.json: npm run mailScript
// With --check, writes nothing, but fails if fitPage.json is out of date.
import { createHash } from 'node:crypto';
import { readFileSync, writeFileSync } from 'node:fs';
import { build } from 'vite';

const file = 'src/ui/native/email/fitPage.json';
const lib = { entry: 'src/ui/native/email/fitPage.web.ts', formats: ['iife'], name: 'fitPage' };
// The script is compiled to es2019, because some phones have old web views.
const [{ output }] = await build({
  configFile: false,
  logLevel: 'error',
  build: { write: false, target: 'es2019', lib },
});
const script = output[0].code.trim();
const sha256 = createHash('sha256').update(script).digest('base64');
const text = `${JSON.stringify({ script, sha256 }, null, 2)}\n`;

if (!process.argv.includes('--check')) writeFileSync(file, text);
else if (readFileSync(file, 'utf8') !== text) {
  console.error(`${file} is out of date. Update it with: npm run mailScript`);
  process.exitCode = 1;
}
