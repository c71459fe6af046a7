import { parsedJsonOf } from '#shared/parsedJson.ts';
import type { FormPart, HttpReply, HttpRequest, HttpSending } from './httpSending.ts';
import { isMaintenanceAnswer } from './serverMaintenance.ts';
import { isServerWriteToReport } from './serverWriteReporting.ts';

export enum AccessTokenRefreshOutcomeKind {
  REFRESHED = 'REFRESHED',
  /** The seller has to log in again. */
  EXPIRED = 'EXPIRED',
  /** The login may still hold; a later request tries again. */
  TRANSIENT = 'TRANSIENT',
}

export type AccessTokenRefreshOutcome =
  | { readonly kind: AccessTokenRefreshOutcomeKind.REFRESHED; readonly accessToken: string }
  | { readonly kind: AccessTokenRefreshOutcomeKind.EXPIRED }
  | { readonly kind: AccessTokenRefreshOutcomeKind.TRANSIENT };

export type ServerExchange =
  | {
      readonly isReached: true;
      readonly httpStatus: number;
      /** Parsed JSON, null when there was none. */
      readonly answerBody: unknown;
    }
  | { readonly isReached: false };

export type SelvioServerClientPorts = ServerConditionReporting & {
  readonly httpSending: HttpSending;
  readonly tokens: {
    readonly readAccessToken: () => string | null;
    /** Refreshes for the seller of the refused token, and for nobody else. */
    readonly refreshAccessToken: (
      refusedToken: string | null,
    ) => Promise<AccessTokenRefreshOutcome>;
  };
  readonly serverWriteReporting?: { readonly reportServerWriteSucceeded: () => void } | undefined;
};

/** Hears what any answer may tell of the server: a required update, or maintenance. */
export type ServerConditionReporting = {
  readonly updateRequiredReporting?:
    | { readonly reportUpdateRequired: (answerBody: unknown) => void }
    | undefined;
  readonly serverMaintenanceReporting?:
    | {
        readonly reportUnderMaintenance: () => void;
        readonly reportAnsweredOutsideMaintenance: () => void;
      }
    | undefined;
};

export type SelvioServerClientSettings = {
  /** Without a "/" at its end. */
  readonly apiBaseUrl: string;
  readonly clientVersionHeader: { readonly headerName: string; readonly headerText: string } | null;
};

type RequestContent = Pick<HttpRequest, 'method' | 'body' | 'cancellation'> & {
  readonly apiPath: string;
};

/** Sends to the Selvio server in the seller's name. */
export class SelvioServerClient {
  readonly #ports: SelvioServerClientPorts;
  readonly #settings: SelvioServerClientSettings;

  constructor(ports: SelvioServerClientPorts, settings: SelvioServerClientSettings) {
    this.#ports = ports;
    this.#settings = settings;
  }

  send(
    method: 'GET' | 'POST',
    apiPath: string,
    body: unknown,
    cancellation?: AbortSignal,
  ): Promise<ServerExchange> {
    const bodyText = body === null ? null : JSON.stringify(body);
    const sending = this.#sendRenewingLogin({ method, apiPath, body: bodyText, cancellation });
    return cancellation ? unlessCancelled(sending, cancellation) : sending;
  }

  sendForm(apiPath: string, formParts: readonly FormPart[]): Promise<ServerExchange> {
    return this.#sendRenewingLogin({ method: 'POST', apiPath, body: formParts });
  }

  async #sendRenewingLogin(content: RequestContent): Promise<ServerExchange> {
    const { tokens } = this.#ports;
    const accessToken = tokens.readAccessToken();
    const exchange = await this.#sendOnce(content, accessToken);
    if (!exchange.isReached || exchange.httpStatus !== 401) return exchange;
    const refresh = await tokens.refreshAccessToken(accessToken);
    return refresh.kind === AccessTokenRefreshOutcomeKind.REFRESHED
      ? this.#sendOnce(content, refresh.accessToken)
      : exchange;
  }

  async #sendOnce(content: RequestContent, accessToken: string | null): Promise<ServerExchange> {
    const exchange = serverExchangeOf(
      await this.#ports.httpSending.sendHttpRequest({
        method: content.method,
        url: `${this.#settings.apiBaseUrl}/${content.apiPath}`,
        headers: this.#headersOf(content, accessToken),
        body: content.body,
        cancellation: content.cancellation,
      }),
    );
    reportServerCondition(exchange, this.#ports);
    this.#reportWrite(content, exchange);
    return exchange;
  }

  #headersOf(content: RequestContent, accessToken: string | null): Record<string, string> {
    return {
      ...(typeof content.body === 'string' && { 'Content-Type': 'application/json' }),
      ...versionHeadersOf(this.#settings),
      ...(accessToken && { Authorization: `Bearer ${accessToken}` }),
    };
  }

  #reportWrite({ apiPath, method }: RequestContent, exchange: ServerExchange): void {
    // Only the answer may have got lost: a withdrawal must not wait for the next regular confirmation.
    const mayBeWritten =
      !exchange.isReached || exchange.httpStatus < 300 || exchange.httpStatus >= 500;
    if (method !== 'POST' || !mayBeWritten || !isServerWriteToReport(apiPath)) return;
    try {
      this.#ports.serverWriteReporting?.reportServerWriteSucceeded();
    } catch {
      // The write is done; the executor hears of it at its next regular confirmation.
    }
  }
}

export function reportServerCondition(
  exchange: ServerExchange,
  { serverMaintenanceReporting, updateRequiredReporting }: ServerConditionReporting,
): void {
  if (!exchange.isReached) return;
  const { answerBody, httpStatus } = exchange;
  if (httpStatus === 426) updateRequiredReporting?.reportUpdateRequired(answerBody);
  if (isMaintenanceAnswer(httpStatus, answerBody)) {
    serverMaintenanceReporting?.reportUnderMaintenance();
  } else if (httpStatus < 500) {
    serverMaintenanceReporting?.reportAnsweredOutsideMaintenance();
  }
}

export function serverExchangeOf(reply: HttpReply): ServerExchange {
  if (!reply.isReached) return reply;
  const { bodyText, httpStatus } = reply;
  const answerBody = parsedJsonOf(bodyText);
  const isSuccess = httpStatus >= 200 && httpStatus < 300;
  // A text that is no JSON comes from a proxy or a hotel's network, which has kept the request.
  if (isSuccess && answerBody === undefined && bodyText !== '') return { isReached: false };
  return { isReached: true, httpStatus, answerBody: answerBody ?? null };
}

export function versionHeadersOf({
  clientVersionHeader,
}: SelvioServerClientSettings): Record<string, string> {
  return clientVersionHeader
    ? { [clientVersionHeader.headerName]: clientVersionHeader.headerText }
    : {};
}

/** Ends at once with the cancellation, whatever the sending waits for. */
async function unlessCancelled(
  sending: Promise<ServerExchange>,
  cancellation: AbortSignal,
): Promise<ServerExchange> {
  const { promise: cancelled, resolve } = Promise.withResolvers<ServerExchange>();
  const cancel = () => resolve({ isReached: false });
  if (cancellation.aborted) cancel();
  cancellation.addEventListener('abort', cancel);
  try {
    return await Promise.race([cancelled, sending]);
  } finally {
    cancellation.removeEventListener('abort', cancel);
  }
}
