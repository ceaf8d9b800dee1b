import { readdirSync, readFileSync, statSync } from 'node:fs';
import { gzipSync } from 'node:zlib';
import { type Browser, chromium, type Page } from 'playwright-core';
import { build, type PreviewServer, preview } from 'vite';
import { afterAll, beforeAll, test } from 'vitest';
import { compareTimes } from '../bench';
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
    configFile: 'vite.config.mts',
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

/** Opens a page with an empty cache, on a processor slowed down to the speed of a phone's. */
const open = async (url: string) => {
  const page = await browser.newPage({ viewport: { width: 390, height: 780 } });
  const devtools = await page.context().newCDPSession(page);
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: 4 });
  await page.goto(url, { waitUntil: 'commit' });
  return page;
};
/**
 * Presses the button `press` and measures the time (ms) until a text or element appears. Without `press`, measures the
 * time since the page was opened.
 */
const measureUntilShown = (page: Page, until: { readonly text: string } | { readonly view: string }, press?: string) =>
  page.evaluate(
    ([until, press]) =>
      new Promise<number>((resolve) => {
        const begun = press === undefined ? 0 : performance.now();
        const named = [...document.querySelectorAll<HTMLElement>('button, [role=button]')].filter(
          (button) => press !== undefined && `${button.ariaLabel} ${button.textContent}`.includes(press),
        );
        named.at(-1)?.click();
        const look = () => {
          const isThere =
            'view' in until ? document.querySelector(until.view) : document.body.textContent!.includes(until.text);
          if (isThere) setTimeout(() => resolve(performance.now() - begun));
          else requestAnimationFrame(look);
        };
        look();
      }),
    [until, press] as const,
  );

const start = async (url: string) => {
  const page = await open(url);
  const time = await measureUntilShown(page, { view: 'input' });
  await page.close();
  return time;
};
compareTimes(
  'Time to the login form on a slow processor, compared to a plain React form',
  () => start(app),
  () => start(plain),
  { rounds: 5 },
);

const signIn = async (url: string) => {
  const page = await open(url);
  await page.getByLabel('E-mail').fill('ann@example.com');
  await page.getByLabel('Password').fill('welcome');
  await page.waitForLoadState('networkidle'); // while users type, the remaining scripts have time to load
  return { page, time: await measureUntilShown(page, { text: 'Josef Beneš' }, 'Log in') };
};
const signInOnce = async (url: string) => {
  const { page, time } = await signIn(url);
  await page.close();
  return time;
};
compareTimes(
  'Time from pressing "Log in" to the team on a slow processor, compared to a plain React app',
  () => signInOnce(app),
  () => signInOnce(plain),
  { rounds: 5 },
);

const task = 'Offer for the school in Kolín';
const makeTaskOpening = (url: () => string, way: readonly string[]) => {
  let signedIn: Promise<Page> | undefined;
  const reach = async () => {
    const { page } = await signIn(url());
    for (const name of way) await page.getByRole('button', { name }).click();
    await page.getByRole('button', { name: task }).waitFor();
    return page;
  };
  return async () => {
    signedIn ??= reach();
    const page = await signedIn;
    const time = await measureUntilShown(page, { text: 'Due date' }, task);
    await page.getByRole('button', { name: 'Back' }).click();
    await page.getByText('Due date').waitFor({ state: 'detached' });
    return time;
  };
};
compareTimes(
  'Opening a task on a slow processor, compared to a plain React app',
  makeTaskOpening(() => app, ['Menu', 'Tasks']),
  makeTaskOpening(() => plain, ['Tasks']),
  { rounds: 10 },
);

test("prints the sizes of the app's scripts and bytecode", async () => {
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
    `Scripts in a browser, gzip: ${kB(sum(files.filter((file) => first.has(file))))} until the login form is shown, ` +
      `${kB(sum(files.filter((file) => !first.has(file))))} later`,
  );
  for (const phone of ['android', 'ios'])
    console.log(`Bytecode for ${phone}: ${kB(statSync(`dist/${phone}.hbc`).size)}`);
});
