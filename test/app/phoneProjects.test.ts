import { execFileSync } from 'node:child_process';
import { existsSync, mkdtempSync, readdirSync, readFileSync, rmSync, statSync, symlinkSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';

test('the projects for phones have the app’s names everywhere, and the files that they name', () => {
  const root = mkdtempSync(join(tmpdir(), 'phones-'));
  onTestFinished(() => rmSync(root, { recursive: true }));
  for (const needed of ['assets', 'node_modules', 'package.json', 'src'])
    symlinkSync(resolve(needed), join(root, needed));
  execFileSync(process.execPath, [resolve('phones.mjs')], { cwd: root });

  const files = ['android', 'ios'].flatMap((folder) =>
    readdirSync(join(root, folder), { recursive: true, encoding: 'utf8' }).map((path) => join(folder, path)),
  );
  const textOf = (path: string) =>
    statSync(join(root, path)).isFile() ? readFileSync(join(root, path), 'latin1') : '';
  expect(files.filter((path) => /hello/i.test(path + textOf(path)))).toEqual([]);

  const project = textOf('ios/QuelvanApp.xcodeproj/project.pbxproj');
  const named = [...project.matchAll(/ path = (\S+); sourceTree = "<group>"/g)].map(([, path]) => path!);
  expect(named).toContain('../assets/fonts/icomoon.ttf');
  expect(named.filter((path) => !existsSync(join(root, 'ios', path)))).toEqual([]);

  const config = execFileSync(process.execPath, ['node_modules/react-native/cli.js', 'config'], { cwd: root });
  expect(JSON.parse(String(config)).project).toMatchObject({
    android: { applicationId: 'example.quelvan.mobile', mainActivity: '.MainActivity' },
    ios: { xcodeProject: { name: 'QuelvanApp.xcodeproj' } },
  });
});
