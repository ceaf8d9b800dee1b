// Builds the app for the web, Android and iOS into dist/, with Hermes bytecode for the phones: npm run bundle
import { spawn } from 'node:child_process';
import { join } from 'node:path';

const run = (command, ...args) =>
  new Promise((resolve, reject) => {
    const child = spawn(command, args, { stdio: 'inherit' });
    child.on('error', reject);
    child.on('exit', (code) =>
      code === 0 ? resolve() : reject(new Error(`${command} ${args.join(' ')} exited with code ${code}`)),
    );
  });
const runTool = (name, ...args) => run(process.execPath, join('node_modules', name), ...args);
const hermesc = { linux: 'linux64-bin/hermesc', darwin: 'osx-bin/hermesc', win32: 'win64-bin/hermesc.exe' }[
  process.platform
];

const bundleForPhone = async (platform) => {
  const bundle = `dist/${platform}.js`;
  const files = ['--entry-file', 'index.js', '--bundle-output', bundle];
  await runTool('react-native/cli.js', 'bundle', '--platform', platform, '--dev', 'false', ...files);
  const compiler = join('node_modules/hermes-compiler/hermesc', hermesc);
  await run(compiler, '-O', '-w', '-emit-binary', '-out', `dist/${platform}.hbc`, bundle);
};

await Promise.all([runTool('vite/bin/vite.js', 'build'), bundleForPhone('android'), bundleForPhone('ios')]);
