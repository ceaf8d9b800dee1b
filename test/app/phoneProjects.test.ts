import { execFileSync } from 'node:child_process';
import { cpSync, existsSync, mkdtempSync, readdirSync, readFileSync, rmSync, statSync, symlinkSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { afterAll, expect, test } from 'vitest';

const root = mkdtempSync(join(tmpdir(), 'phones-'));
afterAll(() => rmSync(root, { recursive: true }));
cpSync('package.json', join(root, 'package.json'));
// On Windows, links to folders need special rights, unless they are junctions.
for (const folder of ['assets', 'node_modules', 'src']) symlinkSync(resolve(folder), join(root, folder), 'junction');
execFileSync(process.execPath, [resolve('phones.mjs')], { cwd: root });

const textOf = (path: string) => (statSync(join(root, path)).isFile() ? readFileSync(join(root, path), 'latin1') : '');
const config = JSON.parse(
  String(execFileSync(process.execPath, ['node_modules/react-native/cli.js', 'config'], { cwd: root })),
);
const czechReasons = 'QuelvanApp/cs.lproj/InfoPlist.strings';

test('creates phone projects that are named after the app and refer only to existing files', () => {
  const files = ['android', 'ios'].flatMap((folder) =>
    readdirSync(join(root, folder), { recursive: true, encoding: 'utf8' }).map((path) => join(folder, path)),
  );
  expect(files.filter((path) => /hello/i.test(path + textOf(path)))).toEqual([]);

  const project = textOf('ios/QuelvanApp.xcodeproj/project.pbxproj');
  const named = new Map(
    [...project.matchAll(/(\w+) \/\* .* path = (\S+); sourceTree = "<group>"/g)].map(([, id, path]) => [id, path!]),
  );
  expect([...named.values()].filter((path) => !existsSync(join(root, 'ios', path)))).toEqual([]);
  const [, bundled] = project.match(/isa = PBXResourcesBuildPhase;.*?files = \((.*?)\)/s)!;
  const resources = [...bundled!.matchAll(/\w{24}/g)].map(([id]) =>
    named.get(project.match(`${id} .* fileRef = (\\w+)`)![1]),
  );
  expect(resources).toEqual(expect.arrayContaining(['../assets/fonts/icomoon.ttf', czechReasons]));

  const [, id] = project.match(/PRODUCT_BUNDLE_IDENTIFIER = (.+);/)!;
  expect(config.project).toMatchObject({
    android: { applicationId: id, mainActivity: '.MainActivity' },
    ios: { xcodeProject: { name: 'QuelvanApp.xcodeproj' } },
  });
});

test('gives a reason in English and Czech for each iOS permission that the app or its libraries could ask for', () => {
  const native = Object.values<{ readonly root: string }>(config.dependencies).flatMap((library) =>
    readdirSync(library.root, { recursive: true, encoding: 'utf8' })
      .filter((path) => /\.(mm?|swift)$/.test(path))
      .map((path) => readFileSync(join(library.root, path), 'utf8')),
  );
  const needed = Object.entries({
    NSCameraUsageDescription: /\b(AVCaptureDevice|UIImagePickerController)\b/,
    NSContactsUsageDescription: /\bCNContactStore\b/,
    NSLocationWhenInUseUsageDescription: /\bCLLocationManager\b/,
    NSPhotoLibraryUsageDescription: /\b(PHAsset|PHPhotoLibrary)\b/,
  }).flatMap(([key, names]) => (native.some((code) => names.test(code)) ? key : []));
  expect(needed).not.toEqual([]);
  for (const key of ['NSMicrophoneUsageDescription', ...needed]) {
    expect(textOf('ios/QuelvanApp/Info.plist')).toContain(`<key>${key}</key>`);
    expect(textOf(`ios/${czechReasons}`)).toContain(`${key} = "`);
  }
});
