import type { IncomingHttpHeaders } from 'node:http';
import type { SellerState } from './sellerState.ts';
import type { ServerSwitches } from './serverSwitches.ts';

/** Keys are "METHOD path/{slot}/", see `findRoute`. */
export type RouteTable = Readonly<Record<string, RouteAnswering>>;

type RouteAnswering = (request: RouteRequest) => RouteAnswer | Promise<RouteAnswer>;

type RouteRequest = {
  readonly slots: Readonly<Record<string, string>>;
  readonly query: URLSearchParams;
  readonly headers: IncomingHttpHeaders;
  /** The fields of the JSON body, none without a body. */
  readonly body: Readonly<Record<string, unknown>>;
  /** For a body with files. */
  readonly form: FormData;
  readonly state: SellerState;
  readonly switches: ServerSwitches;
};

export type RouteAnswer = {
  readonly httpStatus: number;
  readonly body: unknown;
  readonly headers?: Readonly<Record<string, string>>;
};

export function done(
  body: unknown = {},
  headers: Readonly<Record<string, string>> = {},
): RouteAnswer {
  return { httpStatus: 200, body, headers };
}

/** The seller's data does not allow it. */
export function refused(
  refusalReason: string,
  errorNumber: string,
  details: Readonly<Record<string, unknown>> = {},
): RouteAnswer {
  return {
    httpStatus: 409,
    body: {
      answer: 'REFUSED',
      refusal_reason: refusalReason,
      error_number: errorNumber,
      ...details,
    },
  };
}

export function notAccepted(
  httpStatus: number,
  errorNumber: string,
  details: Readonly<Record<string, unknown>> = {},
): RouteAnswer {
  return { httpStatus, body: { error_number: errorNumber, ...details } };
}
