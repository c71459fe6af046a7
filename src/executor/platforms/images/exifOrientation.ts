const ORIENTATION = 0x0112;
const ENTRY_BYTES = 12;

/** How the picture has to be turned, in Exif's own number; null when it stands upright. */
export function orientationOfExif(exif: Uint8Array): number | null {
  const view = new DataView(exif.buffer, exif.byteOffset, exif.byteLength);
  try {
    const isLittleEndian = exif[0] === 0x49; // "II"
    const directory = view.getUint32(4, isLittleEndian);
    const entryCount = view.getUint16(directory, isLittleEndian);
    for (let index = 0; index < entryCount; index += 1) {
      const entry = directory + 2 + index * ENTRY_BYTES;
      if (view.getUint16(entry, isLittleEndian) !== ORIENTATION) continue;
      const orientation = view.getUint16(entry + 8, isLittleEndian);
      return orientation >= 2 && orientation <= 8 ? orientation : null;
    }
  } catch {
    // A broken Exif may point past its own end.
  }
  return null;
}

/** An Exif that tells nothing but the orientation. */
export function exifOfOrientation(orientation: number): Uint8Array {
  const start = [0x4d, 0x4d, 0, 0x2a, 0, 0, 0, 8]; // "MM": the high byte comes first
  const entry = [ORIENTATION >> 8, ORIENTATION & 0xff, 0, 3, 0, 0, 0, 1, 0, orientation, 0, 0];
  return new Uint8Array([...start, 0, 1, ...entry, 0, 0, 0, 0]);
}
