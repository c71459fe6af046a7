import { nonEmptyTextOf } from '#executor/platforms/answerValues/jsonValues.ts';
import { fieldOf, idTextOf } from './mercariResponseBody.ts';

type MercariSessionAccount = {
  readonly externalAccountId: string;
  readonly displayName: string;
};

/** From the answer to the profile request. */
export function readMercariSessionAccount(body: unknown): MercariSessionAccount | null {
  const externalAccountId = idTextOf(fieldOf(body, ['data', 'id']));
  const displayName = nonEmptyTextOf(fieldOf(body, ['data', 'name']));
  return externalAccountId && displayName ? { externalAccountId, displayName } : null;
}
