type FoundRoute<Answering> = {
  readonly key: string;
  readonly answer: Answering;
  readonly slots: Readonly<Record<string, string>>;
};

type RoutePattern<Answering> = Pick<FoundRoute<Answering>, 'answer' | 'key'> & {
  readonly method: string;
  readonly segments: readonly { readonly text: string; readonly slotName: string | undefined }[];
};

/** Reading hundreds of keys for each request would take most of its time. */
const patternsOfRoutes = new WeakMap<object, readonly RoutePattern<unknown>[]>();

/**
 * Keys are "METHOD path"; "{slot}" in a path stands for one segment. Where several routes fit, the one
 * with the fewest slots is meant.
 */
export function findRoute<Answering>(
  routes: Readonly<Record<string, Answering>>,
  method: string,
  path: string,
): FoundRoute<Answering> | null {
  const segments = path.split('/');
  for (const { answer, key, ...pattern } of patternsOf(routes)) {
    const slots = pattern.method === method ? slotsOf(pattern.segments, segments) : null;
    if (slots) return { key, answer, slots };
  }
  return null;
}

/** Those with the fewest slots stand first. */
function patternsOf<Answering>(
  routes: Readonly<Record<string, Answering>>,
): readonly RoutePattern<Answering>[] {
  const known = patternsOfRoutes.get(routes);
  if (known) return known as readonly RoutePattern<Answering>[]; // made of these very routes
  const patterns = Object.entries(routes).map(([key, answer]) => {
    const [method = '', path = ''] = key.split(' ');
    const segments = path
      .split('/')
      .map((text) => ({ text, slotName: /^\{(\w+)\}$/.exec(text)?.[1] }));
    return { key, answer, method, segments };
  });
  const slotCountOf = ({ segments }: RoutePattern<Answering>) =>
    segments.filter(({ slotName }) => slotName).length;
  patterns.sort((one, other) => slotCountOf(one) - slotCountOf(other));
  patternsOfRoutes.set(routes, patterns);
  return patterns;
}

function slotsOf(
  pattern: RoutePattern<unknown>['segments'],
  segments: readonly string[],
): Record<string, string> | null {
  if (pattern.length !== segments.length) return null;
  const slots: Record<string, string> = {};
  for (const [index, { slotName, text }] of pattern.entries()) {
    const segment = segments[index] ?? '';
    if (slotName && segment) slots[slotName] = decodeURIComponent(segment);
    else if (text !== segment) return null;
  }
  return slots;
}
