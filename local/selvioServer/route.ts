import type { IncomingHttpHeaders } from 'node:http';
import { z } from 'zod';
import type { PhotoFiles } from './photoFiles.ts';
import { notAccepted, Refusal, type RouteAnswer } from './routeAnswer.ts';
import type { SellerState, ServerState } from './sellerState.ts';
import type { ServerSwitches } from './serverSwitches.ts';

/** Only what answers with more than JSON writes one by itself; all others come from `route`. */
export type Route = {
  /** "METHOD path/{slot}/", see `findRoute`. */
  readonly key: string;
  readonly answer: (request: ReceivedRequest) => RouteAnswer;
};

/** In one step: either everything that a handler changes in the state lasts, or nothing. */
export type ReceivedRequest = RequestSurroundings & {
  readonly slots: Readonly<Record<string, string>>;
  /** A key that stands several times has a list. */
  readonly query: Readonly<Record<string, string | readonly string[]>>;
  readonly body: Readonly<Record<string, unknown>>;
  /** Null without a login. */
  readonly seller: SellerState | null;
};

type RequestSurroundings = {
  readonly headers: IncomingHttpHeaders;
  readonly photoFiles: PhotoFiles;
  readonly state: ServerState;
  readonly now: Date;
  readonly switches: ServerSwitches;
  /** For addresses in answers. */
  readonly serverAddress: string;
  /** The seller has opened or changed something lately, and not on the device that asks. */
  readonly isOtherDeviceInUse: boolean;
};

type Fields = Readonly<Record<string, z.ZodType>>;
type NoFields = Readonly<Record<never, z.ZodType>>;
type Values<Shape extends Fields> = z.infer<z.ZodObject<Shape>>;

/** What a route reads and answers. A field that stands nowhere here is a mistake. */
type RouteFields<Query extends Fields, Body extends Fields, Answer extends Fields> = {
  readonly query?: Query;
  readonly body?: Body;
  readonly answer?: Answer;
  /** What a refusal carries beside its reason. */
  readonly refusal?: Fields;
};

type SlotNames<Key extends string> = Key extends `${string}{${infer Name}}${infer Rest}`
  ? Name | SlotNames<Rest>
  : never;

type CheckedRequest<Key extends string, Query extends Fields, Body extends Fields> = {
  /** Those named "…_id" are whole numbers. */
  readonly slots: {
    readonly [Name in SlotNames<Key>]: Name extends `${string}_id` ? number : string;
  };
  readonly query: Values<Query>;
  readonly body: Values<Body>;
} & RequestSurroundings;

/** An endpoint of the logged-in seller. */
export function route<
  Key extends string,
  Query extends Fields = NoFields,
  Body extends Fields = NoFields,
  Answer extends Fields = NoFields,
>(
  key: Key,
  fields: RouteFields<Query, Body, Answer>,
  handle: (
    request: CheckedRequest<Key, Query, Body> & { readonly seller: SellerState },
  ) => Values<Answer>,
): Route {
  return openRoute(key, fields, ({ seller, ...request }) => {
    if (!seller) throw notAccepted(401, 'E-AUTH-003');
    return handle({ ...request, seller });
  });
}

/** An endpoint that works without a login. */
export function openRoute<
  Key extends string,
  Query extends Fields = NoFields,
  Body extends Fields = NoFields,
  Answer extends Fields = NoFields,
>(
  key: Key,
  fields: RouteFields<Query, Body, Answer>,
  handle: (
    request: CheckedRequest<Key, Query, Body> & { readonly seller: SellerState | null },
  ) => Values<Answer>,
): Route {
  const slotFields = Object.fromEntries(
    [...key.matchAll(/\{(\w+)\}/g)].map(([, name = '']) => [
      name,
      name.endsWith('_id') ? z.coerce.number().int().positive() : z.string(),
    ]),
  );
  const request = z.strictObject({
    slots: z.strictObject(slotFields),
    query: z.strictObject(fields.query ?? {}),
    body: z.strictObject(fields.body ?? {}),
  });
  const answer = z.strictObject(fields.answer ?? {});
  const refusalDetails = z.strictObject(fields.refusal ?? {});
  return {
    key,
    answer: ({ slots, query, body, ...surroundings }) => {
      const received = request.safeParse({ slots, query, body });
      if (!received.success) throw malformed(key, received.error);
      try {
        const checked = received.data as Pick<
          CheckedRequest<Key, Query, Body>, // the schema is made of the same fields
          'slots' | 'query' | 'body'
        >;
        const body = answerAsDeclared(key, answer, handle({ ...checked, ...surroundings }));
        return { httpStatus: 200, body };
      } catch (failure) {
        if (failure instanceof Refusal && failure.details) {
          answerAsDeclared(key, refusalDetails, failure.details);
        }
        throw failure;
      }
    },
  };
}

/** A fault of the server itself: the client would not understand the answer. */
function answerAsDeclared(key: string, declared: z.ZodType, answer: unknown): unknown {
  const read = declared.safeParse(answer);
  if (read.success) return read.data;
  throw new Error(`${key} gives another answer than it declares.\n${z.prettifyError(read.error)}`);
}

function malformed(key: string, { issues }: z.ZodError): Refusal {
  const fieldsOf = (issue: z.core.$ZodIssue) =>
    issue.code === 'unrecognized_keys' ? issue.keys : [issue.path.slice(1).join('.')];
  return notAccepted(400, 'E-SERVER-400', {
    malformed_parameters: issues.flatMap(fieldsOf),
    detail: `${key}: ${issues.map((issue) => `${fieldsOf(issue)}: ${issue.message}`).join('; ')}`,
  });
}
