import { crc32, deflateSync } from 'node:zlib';

/** Phones take these; no browser and no marketplace shows them. */
export function isHeic(bytes: Uint8Array): boolean {
  return /^ftyp(hei[cmsx]|hev[cmsx]|mif1|msf1)/.test(asciiOf(bytes.subarray(4, 12)));
}

export async function pngOfHeic(bytes: Uint8Array): Promise<Uint8Array<ArrayBuffer>> {
  const { default: createDecoderLibrary } = await import(
    'libheif-js/libheif-wasm/libheif-bundle.mjs'
  );
  const { HeifDecoder } = createDecoderLibrary();
  const [image] = new HeifDecoder().decode(new Uint8Array(bytes).buffer);
  if (!image) throw new Error('There is no picture in the file.');
  const [width, height] = [image.get_width(), image.get_height()];
  const data = new Uint8ClampedArray(width * height * 4);
  const isDrawn = await new Promise((resolve) => {
    // Node.js has no such class, and the decoder only fills the data in.
    image.display({ data, width, height } as ImageData, resolve);
  });
  if (!isDrawn) throw new Error('The picture can’t be decoded.');
  return pngOf(data, width, height);
}

function pngOf(pixels: Uint8ClampedArray, width: number, height: number): Uint8Array<ArrayBuffer> {
  const header = Buffer.alloc(13);
  header.writeUInt32BE(width, 0);
  header.writeUInt32BE(height, 4);
  // Eight bits for each of red, green, blue and opacity.
  header.set([8, 6], 8);
  // Each line begins with its filter: none.
  const lines = Buffer.alloc(height * (1 + width * 4));
  for (let row = 0; row < height; row++) {
    const line = pixels.subarray(row * width * 4, (row + 1) * width * 4);
    lines.set(line, row * (1 + width * 4) + 1);
  }
  return new Uint8Array(
    Buffer.concat([
      Buffer.from([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a]),
      chunkOf('IHDR', header),
      chunkOf('IDAT', deflateSync(lines)),
      chunkOf('IEND', Buffer.alloc(0)),
    ]),
  );
}

function chunkOf(name: string, content: Buffer): Buffer {
  const named = Buffer.concat([Buffer.from(name), content]);
  const edges = Buffer.alloc(8);
  edges.writeUInt32BE(content.length, 0);
  edges.writeUInt32BE(crc32(named), 4);
  return Buffer.concat([edges.subarray(0, 4), named, edges.subarray(4)]);
}

function asciiOf(bytes: Uint8Array): string {
  return Buffer.from(bytes).toString('latin1');
}
