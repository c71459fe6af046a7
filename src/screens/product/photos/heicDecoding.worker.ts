import createDecoderLibrary from 'libheif-js/libheif-wasm/libheif-bundle.mjs';

// Decodes one photo. It holds so much memory that it ends afterwards.

const JPEG_QUALITY = 0.8;

addEventListener('message', async ({ data }: MessageEvent<Blob>) =>
  postMessage(await jpegOf(data)),
);

// The decoder throws where nobody can catch it.
addEventListener('unhandledrejection', ({ reason }) => postMessage(String(reason)));

async function jpegOf(heicPhoto: Blob): Promise<Blob> {
  const { HeifDecoder } = createDecoderLibrary();
  const [image] = new HeifDecoder().decode(await heicPhoto.arrayBuffer());
  if (!image) throw new Error('no picture in the file');
  const { promise, resolve } = Promise.withResolvers<ImageData | null>();
  image.display(new ImageData(image.get_width(), image.get_height()), resolve);
  const picture = await promise;
  if (!picture) throw new Error('the picture can’t be decoded');
  const canvas = new OffscreenCanvas(picture.width, picture.height);
  canvas.getContext('2d')?.putImageData(picture, 0, 0);
  return canvas.convertToBlob({ type: 'image/jpeg', quality: JPEG_QUALITY });
}
