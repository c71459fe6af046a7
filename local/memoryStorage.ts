/**
 * A window's local storage without a window. It takes a number of characters, and its texts are its own
 * properties, as in a browser.
 */
export function newMemoryStorage(capacity = Number.POSITIVE_INFINITY): Storage {
  const texts: Record<string, string> = Object.create({
    getItem: (name: string) => (Object.hasOwn(texts, name) ? texts[name] : null),
    setItem: (name: string, text: string) => {
      const others = Object.entries(texts).filter(([other]) => other !== name);
      if ([...others, [name, text]].flat().join('').length > capacity) {
        throw new DOMException('The quota has been exceeded.', 'QuotaExceededError');
      }
      texts[name] = text;
    },
    removeItem: (name: string) => {
      delete texts[name];
    },
    clear: () => {
      for (const name of Object.keys(texts)) delete texts[name];
    },
    key: (index: number) => Object.keys(texts)[index] ?? null,
  });
  return texts as unknown as Storage; // has its methods from the prototype above
}
