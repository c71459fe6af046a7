import { z } from 'zod';
import { isHeic, pngOfHeic } from './heicPhotos.ts';

/** For the routes that take files. */
export const receivedFile = z.strictObject({
  fileName: z.string(),
  contentType: z.string(),
  bytes: z.instanceof(Uint8Array),
});

/** The fields of a JSON body or of a form, where files stand as lists. Null when they can't be read. */
export async function receivedFieldsOf(
  contentType: string,
  content: Buffer<ArrayBuffer>,
): Promise<Readonly<Record<string, unknown>> | null> {
  const received = new Response(content, { headers: { 'content-type': contentType } });
  try {
    if (contentType.startsWith('multipart/')) return await formFieldsOf(await received.formData());
    const body: unknown = content.length > 0 ? await received.json() : {};
    const isObject = typeof body === 'object' && body !== null && !Array.isArray(body);
    return isObject ? { ...body } : null;
  } catch {
    return null;
  }
}

async function formFieldsOf(form: FormData): Promise<Record<string, unknown>> {
  const fields: Record<string, unknown> = {};
  for (const name of new Set(form.keys())) {
    const values = form.getAll(name);
    const isText = typeof values[0] === 'string';
    fields[name] = isText ? values[0] : await Promise.all(values.flatMap(readFile));
  }
  return fields;
}

function readFile(file: FormDataEntryValue): Promise<z.infer<typeof receivedFile>>[] {
  if (typeof file === 'string') return [];
  const { name: fileName, type: contentType } = file;
  return [
    file
      .bytes()
      .then(async (bytes) =>
        isHeic(bytes)
          ? { fileName, contentType: 'image/png', bytes: await pngOfHeic(bytes) }
          : { fileName, contentType, bytes },
      ),
  ];
}
