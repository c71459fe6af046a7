// Draws the icon files from their SVG sources: node build/icons/drawIcons.ts
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { chromium } from 'playwright';
import { chromiumProgramPath } from '../../scripts/chromiumProgram.ts';

const browser = await chromium.launch({ executablePath: chromiumProgramPath() });
const page = await browser.newPage();

const applicationIcon = sourceOf('icon.svg');
write('icon.png', await draw(applicationIcon, 512));
write('icon.ico', icoOf(await drawAll(applicationIcon, [16, 24, 32, 48, 64, 128, 256])));
write('icon.icns', icnsOf(await drawAll(applicationIcon, [32, 64, 128, 256, 512, 1024])));

// macOS colours the template icon itself; the others stand on a light or a dark bar.
const trayIcon = sourceOf('tray.svg');
const colouredTrayIcon = trayIcon.replace('<path ', '<path fill="#3b82f6" ');
write('trayTemplate.png', await draw(trayIcon, 16));
write('trayTemplate@2x.png', await draw(trayIcon, 32));
write('tray.png', await draw(colouredTrayIcon, 32));
write('tray.ico', icoOf(await drawAll(colouredTrayIcon, [16, 20, 24, 32, 48])));
await browser.close();

type Picture = { readonly side: number; readonly png: Buffer };

function sourceOf(fileName: string): string {
  return readFileSync(join(import.meta.dirname, fileName), 'utf8');
}

function write(fileName: string, bytes: Buffer): void {
  writeFileSync(join(import.meta.dirname, fileName), bytes);
}

async function draw(svg: string, side: number): Promise<Buffer> {
  await page.setViewportSize({ width: side, height: side });
  await page.setContent(
    `<style>body { margin: 0 } svg { display: block; width: ${side}px }</style>${svg}`,
  );
  return page.screenshot({ omitBackground: true });
}

async function drawAll(svg: string, sides: readonly number[]): Promise<Picture[]> {
  const pictures: Picture[] = [];
  for (const side of sides) pictures.push({ side, png: await draw(svg, side) });
  return pictures;
}

/** Windows: a directory of 16 bytes a picture, then the pictures. */
function icoOf(pictures: readonly Picture[]): Buffer {
  const header = Buffer.alloc(6 + 16 * pictures.length);
  header.writeUInt16LE(1, 2);
  header.writeUInt16LE(pictures.length, 4);
  let offset = header.length;
  for (const [index, { side, png }] of pictures.entries()) {
    const entry = 6 + 16 * index;
    header.writeUInt8(side % 256, entry); // 0 stands for 256
    header.writeUInt8(side % 256, entry + 1);
    header.writeUInt16LE(1, entry + 4);
    header.writeUInt16LE(32, entry + 6);
    header.writeUInt32LE(png.length, entry + 8);
    header.writeUInt32LE(offset, entry + 12);
    offset += png.length;
  }
  return Buffer.concat([header, ...pictures.map(({ png }) => png)]);
}

/** macOS: blocks of a type, their length and a picture. Some sides serve two types. */
function icnsOf(pictures: readonly Picture[]): Buffer {
  const typesBySide: Readonly<Record<number, readonly string[]>> = {
    32: ['ic11'],
    64: ['ic12'],
    128: ['ic07'],
    256: ['ic08', 'ic13'],
    512: ['ic09', 'ic14'],
    1024: ['ic10'],
  };
  const blocks = pictures.flatMap(({ side, png }) =>
    (typesBySide[side] ?? []).map((type) => blockOf(type, png)),
  );
  return blockOf('icns', Buffer.concat(blocks));
}

function blockOf(type: string, content: Buffer): Buffer {
  const header = Buffer.alloc(8);
  header.write(type, 'ascii');
  header.writeUInt32BE(header.length + content.length, 4);
  return Buffer.concat([header, content]);
}
