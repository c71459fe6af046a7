import { existsSync } from 'node:fs';
import { app } from 'electron';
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

/** Development and tests keep Chrome on their machine with them. An installed Selvio reads none. */
export function chromeSwitchesOfDevelopment(): readonly string[] {
  return app.isPackaged ? [] : JSON.parse(process.env.SELVIO_CHROME_SWITCHES || '[]');
}
