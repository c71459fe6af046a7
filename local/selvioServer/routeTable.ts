import type { IncomingHttpHeaders } from 'node:http';
import type { SellerState } from './sellerState.ts';
import type { ServerSwitches } from './serverSwitches.ts';

/** Keys are "METHOD path/{slot}/"; a slot stands for one segment. */
export type RouteTable = Readonly<Record<string, RouteAnswering>>;

export type RouteAnswering = (request: RouteRequest) => RouteAnswer | Promise<RouteAnswer>;

export type RouteRequest = {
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

export type FoundRoute = {
  readonly answer: RouteAnswering;
  readonly slots: Readonly<Record<string, string>>;
};

/** Where several routes fit, the one with the fewest slots is meant. */
export function findRoute(table: RouteTable, method: string, path: string): FoundRoute | null {
  const segments = path.split('/');
  const found = Object.entries(table).flatMap(([key, answer]) => {
    const [routeMethod = '', routePath = ''] = key.split(' ');
    const slots = routeMethod === method ? slotsOf(routePath.split('/'), segments) : null;
    return slots ? [{ answer, slots }] : [];
  });
  const slotCountOf = (route: FoundRoute) => Object.keys(route.slots).length;
  return found.sort((one, other) => slotCountOf(one) - slotCountOf(other))[0] ?? null;
}

function slotsOf(
  routeSegments: readonly string[],
  segments: readonly string[],
): Record<string, string> | null {
  if (routeSegments.length !== segments.length) return null;
  const slots: Record<string, string> = {};
  for (const [index, routeSegment] of routeSegments.entries()) {
    const segment = segments[index] ?? '';
    const slotName = /^\{(\w+)\}$/.exec(routeSegment)?.[1];
    if (slotName && segment) slots[slotName] = decodeURIComponent(segment);
    else if (routeSegment !== segment) return null;
  }
  return slots;
}
