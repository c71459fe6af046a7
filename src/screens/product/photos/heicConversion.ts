/** Each takes a few hundred megabytes for a large photo. */
const SIMULTANEOUS_CONVERSIONS = 2;

let waiting: readonly (() => Promise<void>)[] = [];
let runningCount = 0;

/** Makes a JPEG of a photo that the window can't show. Rejects when the photo can't be decoded. */
export function jpegOfHeicPhoto(photo: File): Promise<Blob> {
  const { promise, resolve, reject } = Promise.withResolvers<Blob>();
  waiting = [...waiting, () => converted(photo).then(resolve, reject)];
  startNext();
  return promise;
}

function startNext(): void {
  const [next, ...others] = waiting;
  if (!next || runningCount >= SIMULTANEOUS_CONVERSIONS) return;
  waiting = others;
  runningCount += 1;
  void next().finally(() => {
    runningCount -= 1;
    startNext();
  });
}

async function converted(photo: File): Promise<Blob> {
  const worker = new Worker(new URL('./heicDecoding.worker.ts', import.meta.url), {
    type: 'module',
  });
  const { promise, resolve, reject } = Promise.withResolvers<Blob>();
  worker.addEventListener('message', ({ data }: MessageEvent<Blob | string>) =>
    data instanceof Blob ? resolve(data) : reject(new Error(data)),
  );
  worker.addEventListener('error', ({ message }) => reject(new Error(message)));
  worker.postMessage(photo);
  return promise.finally(() => worker.terminate());
}
