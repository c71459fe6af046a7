import { existsSync } from 'node:fs';
import { chromeProgramCandidatesOf } from './mercariChromePolicy.ts';

/** The seller's installed Chrome. */
export function findChromeProgram(
  platform: string = process.platform,
  environment: NodeJS.ProcessEnv = process.env,
): string {
  const program = chromeProgramCandidatesOf(platform, environment).find((path) => existsSync(path));
  // The screens recognise a missing Chrome by the word "executablePath".
  if (!program) throw new Error('No Chrome found: executablePath is not set');
  return program;
}
