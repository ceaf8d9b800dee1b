import { readdirSync, readFileSync, statSync } from 'node:fs';
import { gzipSync } from 'node:zlib';
import { type Browser, chromium } from 'playwright-core';
import { build, type PreviewServer, preview } from 'vite';
import { afterAll, beforeAll, test } from 'vitest';
import { compare, median } from '../bench';
import { launchOptions } from '../chromium.mts';

let browser: Browser;
const servers: PreviewServer[] = [];
const serve = async (options: Parameters<typeof preview>[0]) => {
  const server = await preview({ ...options, preview: { host: '127.0.0.1', port: 0 }, logLevel: 'warn' });
  servers.push(server);
  return server.resolvedUrls!.local[0]!;
};
let [app, plain] = ['', ''];
beforeAll(async () => {
  const form = {
    root: 'test/app/plain',
    configFile: false,
    build: { outDir: '../../../dist/plain', emptyOutDir: true },
  } as const;
  await build({ ...form, logLevel: 'warn' });
  [app, plain] = [await serve({}), await serve(form)];
  browser = await chromium.launch(launchOptions);
});
afterAll(async () => {
  await browser.close();
  for (const server of servers) await server.close();
});

/** With nothing cached, on a processor about as slow as a phone's. */
const open = async (url: string) => {
  const page = await browser.newPage({ viewport: { width: 390, height: 780 } });
  const devtools = await page.context().newCDPSession(page);
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: 4 });
  await page.goto(url, { waitUntil: 'commit' });
  return page;
};
/** The time from the address to the painted form. */
const start = async (url: string) => {
  const page = await open(url);
  const time = await page.evaluate(
    () =>
      new Promise<number>((resolve) => {
        const look = () => {
          if (document.querySelector('input')) setTimeout(() => resolve(performance.now()));
          else requestAnimationFrame(look);
        };
        look();
      }),
  );
  await page.close();
  return time;
};
compare(
  'From the address to the login form, on a slow processor, to a plain form of React',
  () => start(app),
  () => start(plain),
  { rounds: 10 },
);

test('Signing in', async () => {
  const times: number[] = [];
  for (let round = 0; round < 5; round++) {
    const page = await open(app);
    await page.getByLabel('E-mail').fill('ann@example.com');
    await page.getByLabel('Password').fill('welcome');
    const pressed = performance.now();
    await page.keyboard.press('Enter');
    await page.getByText('Josef Beneš').waitFor();
    times.push(performance.now() - pressed);
    await page.close();
  }
  console.log(`From the password to the team, on a slow processor: ${median(times).toFixed(0)} ms`);
});

test('Sizes', async () => {
  const page = await browser.newPage();
  const first = new Set<string>();
  page.on('response', (response) => first.add(new URL(response.url()).pathname.replace('/assets/', '')));
  await page.goto(app);
  await page.getByLabel('E-mail').waitFor();
  const sum = (files: readonly string[]) =>
    files.reduce((size, file) => size + gzipSync(readFileSync(`dist/web/assets/${file}`)).length, 0);
  const files = readdirSync('dist/web/assets').filter((file) => file.endsWith('.js'));
  const kB = (bytes: number) => `${(bytes / 1000).toFixed(0)} kB`;
  console.log(
    `Scripts in a browser, gzip: ${kB(sum(files.filter((file) => first.has(file))))} until the login form stands, ` +
      `${kB(sum(files.filter((file) => !first.has(file))))} later`,
  );
  for (const phone of ['android', 'ios'])
    console.log(`Bytecode for ${phone}: ${kB(statSync(`dist/${phone}.hbc`).size)}`);
});
