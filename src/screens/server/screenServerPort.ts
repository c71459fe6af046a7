import type { ScreenOperationReference } from '#screens/catalogue/operations/screenOperation.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import type { CallerMistakeError } from '#shared/errors/numberedError.ts';
import type { FormPart } from '#shared/serverClient/httpSending.ts';
import type {
  SelvioServerClient,
  ServerExchange,
} from '#shared/serverClient/selvioServerClient.ts';
import type { BodyObject, ServerBodyReading } from '#shared/serverClient/serverBodyReading.ts';
import type { Read } from '#shared/serverClient/serverRecords.ts';
import { type PriceRangeTarget, screenAnswerOfExchange } from './screenServerAnswers.ts';

/** Hears of answers that are not as agreed with the server. */
export type ContractMismatches = {
  readonly logContractMismatch: (failure: CallerMistakeError) => void;
};

export type ScreenServerPortParts = {
  readonly serverClient: Pick<SelvioServerClient, 'send' | 'sendForm'>;
  readonly contractMismatches: ContractMismatches;
};

/** What one call sends, and what it reads from the answer. */
type ServerCall<DoneBody, RefusalDetails extends object> = ServerRequest & {
  readonly operationId: string;
  readonly screenOperation?: ScreenOperationReference;
  readonly readDoneBody: BodyReader<DoneBody>;
  readonly readRefusalDetails?: BodyReader<RefusalDetails>;
  readonly priceRangeTarget?: PriceRangeTarget;
};

type GivenCall<DoneBody, RefusalDetails extends object> =
  ServerCall<DoneBody, RefusalDetails> | (() => ServerCall<DoneBody, RefusalDetails>);

export type BodyReader<Read> = (body: BodyObject, reading: ServerBodyReading) => Read;

export const bodyAs =
  <Value>(description: Read<Value>): BodyReader<Value> =>
  (body, reading) =>
    reading.read(description, body);

/** For an answer that tells one thing, under the server's name for it. */
export const fieldAs =
  <Value>(name: string, description: Read<Value>): BodyReader<Value> =>
  (body, reading) =>
    reading.read(description, body[name], name);

type ServerRequest =
  | { readonly get: string; readonly query?: QueryValues; readonly cancellation?: AbortSignal }
  | { readonly post: string; readonly body?: object }
  | { readonly post: string; readonly formParts: readonly FormPart[] };

type QueryValues = Readonly<Record<string, string | number | boolean | undefined>>;

/** What the server ports of all screens share: one call is one request and one answer. */
export abstract class ScreenServerPort {
  protected readonly parts: ScreenServerPortParts;

  constructor(parts: ScreenServerPortParts) {
    this.parts = parts;
  }

  protected ask<DoneBody, RefusalDetails extends object = object>(
    call: GivenCall<DoneBody, RefusalDetails>,
  ): Promise<ServerAnswer<DoneBody, RefusalDetails>> {
    return askServer(this.parts, call);
  }
}

/** What a screen asks of a server class, so that a test can put something else in its place. */
export type PortOf<Server> = Pick<Server, keyof Server>;

/**
 * For a call that several ports offer. Never rejects: a fault of ours counts as a server that was not
 * reached, so that nothing on the screen waits for ever. A call that may fail while it is put together
 * is given as a function.
 */
export async function askServer<DoneBody, RefusalDetails extends object = object>(
  { serverClient, contractMismatches }: ScreenServerPortParts,
  givenCall: GivenCall<DoneBody, RefusalDetails>,
): Promise<ServerAnswer<DoneBody, RefusalDetails>> {
  try {
    const call = typeof givenCall === 'function' ? givenCall() : givenCall;
    return await screenAnswerOfExchange(
      exchangeOf(serverClient, call),
      call,
      call.readRefusalDetails ?? (() => ({}) as RefusalDetails), // without a reader the type is `object`
      contractMismatches,
    );
  } catch (failure) {
    console.error('[screenServerPort] 答えを作れなかった（NOT_REACHED として出す）', failure);
    return { kind: ServerAnswerKind.NOT_REACHED };
  }
}

/** Without the values that are undefined. */
export function queryTextOf(values: QueryValues): string {
  const texts = Object.entries(values).flatMap(([name, value]) =>
    value === undefined ? [] : [[name, String(value)]],
  );
  return new URLSearchParams(texts).toString();
}

export function serverTimeTextOf(time: Date): string {
  return time.toISOString();
}

function exchangeOf(
  serverClient: ScreenServerPortParts['serverClient'],
  request: ServerRequest,
): Promise<ServerExchange> {
  if ('formParts' in request) return serverClient.sendForm(request.post, request.formParts);
  if ('post' in request) return serverClient.send('POST', request.post, request.body ?? null);
  const queryText = queryTextOf(request.query ?? {});
  const path = queryText === '' ? request.get : `${request.get}?${queryText}`;
  return serverClient.send('GET', path, null, request.cancellation);
}
