import { findChromiumProgram, findWindowlessChromiumProgram } from './findChromium.mjs';

export function chromiumProgramPath(): string {
  const path = findChromiumProgram();
  if (!path) throw new Error('No Chromium found. Install one, or name it in SELVIO_CHROMIUM.');
  return path;
}

/** For pages that nobody sees. */
export function windowlessChromiumProgramPath(): string {
  return findWindowlessChromiumProgram() ?? chromiumProgramPath();
}

/** Chromium won't start its own protection for the system's administrator, as whom CI runs. */
export const CHROMIUM_SWITCHES_OF_USER: readonly string[] =
  process.getuid?.() === 0 ? ['--no-sandbox'] : [];

/** Tests end before optimised code has paid for its compilation. */
export const NO_OPTIMISED_CODE = '--js-flags=--no-maglev --no-turbofan';

/** Each process more costs up to a second. A page that crashes or hangs takes the others with it. */
export const FEW_PROCESSES: readonly string[] = [
  '--disable-site-isolation-trials',
  '--renderer-process-limit=1',
  // Drawing gets no process of its own.
  '--in-process-gpu',
  '--disable-software-rasterizer',
];
