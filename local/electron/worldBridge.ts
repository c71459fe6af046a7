/**
 * Joins the page's own world and the preload script's: they share the document, but no objects.
 * Functions and promises get stand-ins on the other side, all else is copied. The page's half runs
 * from this function's source text, so it uses nothing from outside itself.
 */
export function joinWorlds(name: string, side: 'page' | 'preload') {
  type Callable = (...values: unknown[]) => unknown;
  type Packed =
    | { readonly kind: 'copy'; readonly value: unknown }
    | { readonly kind: 'list'; readonly members: readonly Packed[] }
    | { readonly kind: 'record'; readonly members: readonly (readonly [string, Packed])[] }
    | { readonly kind: 'function' | 'promise'; readonly id: number };
  type Outcome = { readonly isKept: boolean; readonly value: Packed };
  type Message =
    | { readonly kind: 'expose'; readonly key: string; readonly value: Packed }
    | { readonly kind: 'call'; readonly id: number; readonly values: readonly Packed[] }
    | ({ readonly kind: 'settle'; readonly id: number } & Outcome)
    | ({ readonly kind: 'answer' } & Outcome);

  const functions: Callable[] = [];
  const awaited = new Map<number, PromiseWithResolvers<unknown>>();
  let promiseCount = 0;
  let answer: Outcome | null = null;

  const tell = (message: Message): void => {
    const to = side === 'page' ? 'preload' : 'page';
    window.dispatchEvent(new CustomEvent(`${name}:${to}`, { detail: message }));
  };

  // Events are dispatched at once, so the answer is there when `tell` returns.
  const ask = (message: Message): unknown => {
    answer = null;
    tell(message);
    const given = answer as Outcome | null; // set by the listener meanwhile
    if (!given) throw new Error('The other world does not answer.');
    if (given.isKept) return unpack(given.value);
    throw unpack(given.value);
  };

  const outcomeOf = (work: () => unknown): Outcome => {
    try {
      return { isKept: true, value: pack(work()) };
    } catch (failure) {
      return { isKept: false, value: pack(failure) };
    }
  };

  const pack = (value: unknown): Packed => {
    if (typeof value === 'function') {
      return { kind: 'function', id: functions.push(value as Callable) - 1 };
    }
    if (value instanceof Promise) {
      const id = promiseCount++;
      const settle = (isKept: boolean) => (settled: unknown) => {
        const outcome = outcomeOf(() => settled);
        tell({ kind: 'settle', id, isKept: isKept && outcome.isKept, value: outcome.value });
      };
      // After the current call, so that the other side knows the promise first.
      value.then(settle(true), settle(false));
      return { kind: 'promise', id };
    }
    if (Array.isArray(value)) return { kind: 'list', members: value.map(pack) };
    if (typeof value !== 'object' || value === null) return { kind: 'copy', value };
    if (Object.getPrototypeOf(value) === Object.prototype) {
      return {
        kind: 'record',
        members: Object.entries(value).map(([key, member]) => [key, pack(member)] as const),
      };
    }
    return { kind: 'copy', value: structuredClone(value) };
  };

  const unpack = (packed: Packed): unknown => {
    switch (packed.kind) {
      case 'copy':
        return packed.value;
      case 'list':
        return packed.members.map(unpack);
      case 'record':
        return Object.fromEntries(packed.members.map(([key, member]) => [key, unpack(member)]));
      case 'function':
        return (...values: unknown[]) =>
          ask({ kind: 'call', id: packed.id, values: values.map(pack) });
      case 'promise': {
        const waiting = Promise.withResolvers<unknown>();
        awaited.set(packed.id, waiting);
        return waiting.promise;
      }
    }
  };

  const frozen = (value: unknown): unknown => {
    if (typeof value === 'object' && value !== null) Object.values(value).forEach(frozen);
    return Object.freeze(value);
  };

  const define = (key: string, value: unknown): void => {
    if (key in window) {
      throw new Error('Cannot bind an API on top of an existing property on the window object');
    }
    Object.defineProperty(window, key, { value: frozen(value), enumerable: true });
  };

  const receive = (message: Message): void => {
    if (message.kind === 'answer') answer = message;
    else if (message.kind === 'settle') {
      const waiting = awaited.get(message.id);
      awaited.delete(message.id);
      const settle = message.isKept ? waiting?.resolve : waiting?.reject;
      settle?.(unpack(message.value));
    } else {
      const outcome = outcomeOf(() =>
        message.kind === 'expose'
          ? define(message.key, unpack(message.value))
          : functions[message.id]?.(...message.values.map(unpack)),
      );
      tell({ kind: 'answer', ...outcome });
    }
  };

  window.addEventListener(`${name}:${side}`, (event) =>
    receive((event as CustomEvent<Message>).detail),
  );

  return {
    expose: (key: string, value: unknown): void => {
      ask({ kind: 'expose', key, value: pack(value) });
    },
  };
}
