import type { ScreenServerPortParts } from '#screens/server/screenServerPort.ts';
import type { CallerMistakeError } from '#shared/errors/numberedError.ts';

/** For answers that the local server never gives. Every call gets the same one. */
export function portPartsAnswering(answerBody: object, httpStatus = 200) {
  const sentBodies: unknown[] = [];
  const mismatches: CallerMistakeError[] = [];
  const parts: ScreenServerPortParts = {
    serverClient: {
      send: async (_method, _path, body) => {
        sentBodies.push(body);
        return { isReached: true, httpStatus, answerBody };
      },
      sendForm: async () => ({ isReached: false }),
    },
    contractMismatches: { logContractMismatch: (mismatch) => mismatches.push(mismatch) },
  };
  return { parts, sentBodies, mismatches };
}
