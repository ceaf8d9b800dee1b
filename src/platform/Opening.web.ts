import { Effect } from '../effect';
import { attempt } from './attempt';
import { readBlob } from './Files';
import { checkOpenableUrl } from './openableUrl';

const clickLink = (link: Partial<HTMLAnchorElement>) =>
  attempt(() => Object.assign(document.createElement('a'), { target: '_blank', rel: 'noopener', ...link }).click());

/** Opens a web address in a new tab, and a mail or phone address in the app that the system uses for it. */
export const openUrl = (url: string): Effect.Effect<void, Error> =>
  Effect.flatMap(checkOpenableUrl(url), (href) => clickLink({ href }));

/** Downloads the file instead of opening it in a tab, where a customer's HTML file could read the app's stored data. */
export const openFile = (path: string, _mimeType: string): Effect.Effect<void, Error> =>
  Effect.gen(function* () {
    const href = URL.createObjectURL(yield* readBlob(path));
    yield* clickLink({ href, download: path.slice(path.lastIndexOf('/') + 1) });
    setTimeout(() => URL.revokeObjectURL(href), 60_000); // the browser reads the file after the click
  });
