type FoundRoute<Answering> = {
  readonly key: string;
  readonly answer: Answering;
  readonly slots: Readonly<Record<string, string>>;
};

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
  const found = Object.entries(routes).flatMap(([key, answer]) => {
    const [routeMethod = '', routePath = ''] = key.split(' ');
    const slots = routeMethod === method ? slotsOf(routePath.split('/'), segments) : null;
    return slots ? [{ key, answer, slots }] : [];
  });
  const slotCountOf = ({ slots }: FoundRoute<Answering>) => Object.keys(slots).length;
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
