/** What one object is asked for. A field's name leads to what is asked of its own value. */
type Selection = {
  readonly fields: readonly {
    readonly name: string;
    readonly answeredAs: string;
    readonly selection: Selection | null;
  }[];
  /** Selections for one type each: an object of another type lacks their fields. */
  readonly typeSelections: readonly Selection[];
};

type GraphqlOperation = { readonly name: string; readonly selection: Selection };

/** Reads the documents that sellers' programs send: one operation and its fragments. */
export function readGraphqlOperation(document: string): GraphqlOperation {
  const tokens = document.match(/"[^"]*"|\.\.\.|[$@]?\w+|[^\s,]/g) ?? [];
  const fragments = new Map<string, Selection>();
  let operation: GraphqlOperation | undefined;
  let position = 0;
  const take = (): string => {
    const token = tokens[position++];
    if (token === undefined) throw new GraphqlFault('Syntax Error: Unexpected <EOF>.');
    return token;
  };
  const skipArguments = () => {
    if (tokens[position] !== '(') return;
    for (let depth = 0; ; ) {
      const token = take();
      if (token === '(') depth++;
      if (token === ')' && --depth === 0) return;
    }
  };
  const expectToken = (expected: string) => {
    const token = take();
    if (token !== expected) {
      throw new GraphqlFault(`Syntax Error: Expected "${expected}", found "${token}".`);
    }
  };
  const readSelection = (): Selection => {
    expectToken('{');
    const fields: Selection['fields'][number][] = [];
    const typeSelections: Selection[] = [];
    for (let token = take(); token !== '}'; token = take()) {
      if (token === '...') {
        const name = take();
        if (name === 'on') take();
        typeSelections.push(name === 'on' ? readSelection() : fragmentOf(name));
        continue;
      }
      if (!/^\w+$/.test(token)) throw new GraphqlFault(`Syntax Error: Unexpected "${token}".`);
      const hasAlias = tokens[position] === ':';
      if (hasAlias) take();
      const name = hasAlias ? take() : token;
      skipArguments();
      const selection = tokens[position] === '{' ? readSelection() : null;
      fields.push({ name, answeredAs: token, selection });
    }
    return { fields, typeSelections };
  };
  /** The fragment may stand further down. */
  const fragmentOf = (name: string): Selection => {
    const found = () => {
      const fragment = fragments.get(name);
      if (!fragment) throw new GraphqlFault(`Unknown fragment "${name}".`);
      return fragment;
    };
    return {
      get fields() {
        return found().fields;
      },
      get typeSelections() {
        return found().typeSelections;
      },
    };
  };

  while (position < tokens.length) {
    const kind = take();
    const name = take();
    if (kind === 'fragment') {
      expectToken('on');
      take();
      fragments.set(name, readSelection());
    } else {
      skipArguments();
      operation = { name, selection: readSelection() };
    }
  }
  if (!operation) throw new GraphqlFault('Must provide an operation.');
  return operation;
}

/** Nothing that wasn't asked for is answered, and nothing is asked for that isn't there. */
export function selectedOf(value: unknown, selection: Selection | null, path = 'Query'): unknown {
  if (Array.isArray(value)) return value.map((element) => selectedOf(element, selection, path));
  if (value === null) return null;
  const isObject = typeof value === 'object';
  if (isObject !== (selection !== null)) {
    const rule = isObject ? 'must have' : 'must not have';
    throw new GraphqlFault(`Field "${path}" ${rule} a selection of subfields.`);
  }
  return selection ? Object.fromEntries(entriesOf(Object(value), selection, path, false)) : value;
}

function entriesOf(
  value: Readonly<Record<string, unknown>>,
  { fields, typeSelections }: Selection,
  path: string,
  mayBeOtherType: boolean,
): [string, unknown][] {
  const own = fields.flatMap(({ answeredAs, name, selection }): [string, unknown][] => {
    if (name === '__typename') return [[answeredAs, path]];
    if (name in value) return [[answeredAs, selectedOf(value[name], selection, name)]];
    if (mayBeOtherType) return [];
    throw new GraphqlFault(`Cannot query field "${name}" on "${path}".`);
  });
  return [...own, ...typeSelections.flatMap((one) => entriesOf(value, one, path, true))];
}

export class GraphqlFault extends Error {}
