import { crc32, deflateSync } from 'node:zlib';

type Colour = readonly [red: number, green: number, blue: number];

const chunk = (name: string, content: Uint8Array) => {
  const body = Buffer.concat([Buffer.from(name), content]);
  const [length, sum] = [Buffer.alloc(4), Buffer.alloc(4)];
  length.writeUInt32BE(content.length);
  sum.writeUInt32BE(crc32(body));
  return Buffer.concat([length, body, sum]);
};

/** Creates a PNG. `colourAt` returns the colour of a point, whose coordinates go from 0 to 1. */
const png = (width: number, height: number, colourAt: (x: number, y: number) => Colour): Uint8Array => {
  const header = Buffer.alloc(13);
  header.writeUInt32BE(width, 0);
  header.writeUInt32BE(height, 4);
  header.set([8, 2], 8); // 8 bits per channel, colour type RGB
  const rows = Buffer.alloc(height * (1 + 3 * width));
  let place = 0;
  for (let y = 0; y < height; y++) {
    place++; // each row starts with its filter type, 0 for none
    for (let x = 0; x < width; x++) {
      for (const part of colourAt(x / width, y / height)) rows[place++] = part;
    }
  }
  return Buffer.concat([
    Buffer.from('\x89PNG\r\n\x1a\n', 'latin1'),
    chunk('IHDR', header),
    chunk('IDAT', deflateSync(rows)),
    chunk('IEND', Buffer.alloc(0)),
  ]);
};

const mixColours = (from: Colour, to: Colour, part: number): Colour => [
  from[0] + (to[0] - from[0]) * part,
  from[1] + (to[1] - from[1]) * part,
  from[2] + (to[2] - from[2]) * part,
];
const isInEllipse = (x: number, y: number, width: number, height: number) => (x / width) ** 2 + (y / height) ** 2 < 1;

const shirts: readonly Colour[] = [
  [33, 96, 160],
  [36, 130, 90],
  [200, 80, 60],
  [90, 70, 140],
  [230, 160, 60],
  [60, 70, 80],
];
const skins: readonly Colour[] = [
  [244, 208, 180],
  [224, 172, 136],
  [150, 100, 72],
];
const hairs: readonly Colour[] = [
  [60, 40, 30],
  [170, 110, 50],
  [30, 30, 34],
  [205, 170, 110],
  [140, 140, 145],
];

/** Draws the portrait of an imaginary person. The same number always gives the same face. */
export const portrait = (of: number, longHair: boolean) => {
  const [shirt, skin, hair] = [shirts[of % 6]!, skins[Math.floor(of / 6) % 3]!, hairs[of % 5]!];
  const back = mixColours(shirt, [255, 255, 255], 0.72);
  return png(128, 128, (x, y) => {
    const [dx, dy] = [x - 0.5, y - 0.42];
    if (isInEllipse(dx, dy, 0.17, 0.21) && dy > -0.1) return skin;
    if (isInEllipse(dx, dy + 0.03, 0.21, 0.24) && (longHair || dy < 0)) return hair;
    if (isInEllipse(dx, y - 0.64, 0.07, 0.1)) return mixColours(skin, [0, 0, 0], 0.1);
    if (isInEllipse(dx, y - 1, 0.36, 0.32)) return shirt;
    return back;
  });
};

/** Draws a landscape with hills, which serves as every sample photo. */
export const photo = (size = 1) =>
  png(180 * size, 120 * size, (x, y) => {
    if (isInEllipse((x - 0.76) * 1.5, y - 0.24, 0.09, 0.09)) return [255, 236, 160];
    if (y > 0.78 + 0.07 * Math.sin(x * 7)) return [64, 128, 84];
    if (y > 0.62 + 0.1 * Math.sin(x * 4 + 2)) return [104, 160, 120];
    return mixColours([120, 176, 226], [236, 226, 206], y);
  });

export const floorPlan = () =>
  png(240, 150, (x, y) => {
    const isWithin = (at: number, size: number) => Math.abs(at) < size;
    const door = isWithin(x - 0.2, 0.03) || isWithin(x - 0.55, 0.03) || isWithin(x - 0.85, 0.03);
    const isWall =
      x < 0.02 ||
      x > 0.98 ||
      y < 0.03 ||
      y > 0.97 ||
      (isWithin(y - 0.45, 0.008) && !door) ||
      (y < 0.45 && (isWithin(x - 0.36, 0.005) || isWithin(x - 0.7, 0.005)));
    return isWall ? [48, 48, 48] : y < 0.45 ? [238, 244, 250] : [250, 250, 246];
  });
