import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import { ServerPortErrorNumber } from './serverPortErrorNumber.ts';

/** The server's number of something that the application knows by its decimal text. */
export function serverIdOf(operationId: string, idName: string, terminalId: string): number {
  const serverId = Number(terminalId);
  if (/^[1-9][0-9]*$/.test(terminalId) && Number.isSafeInteger(serverId)) return serverId;
  throw new CallerMistakeError(ServerPortErrorNumber.TERMINAL_ID_NOT_SERVER_ID, {
    operationId,
    idName,
    terminalId,
  });
}

export function terminalIdOf(serverId: number): string {
  return String(serverId);
}
