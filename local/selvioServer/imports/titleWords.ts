type Titled = { readonly title: string };

const SEGMENTER = new Intl.Segmenter('ja', { granularity: 'word' });

/** Fewer say too little: many shirts are white. */
const MIN_WORDS = 3;

/** Finds the things whose titles say all that another title says, or a part of it, in any order. */
export function byWords<Thing extends Titled>(
  things: readonly Thing[],
): (title: string) => readonly Thing[] {
  const worded = things
    .map((thing) => ({ thing, words: wordsOf(thing.title) }))
    .filter(({ words }) => words.size >= MIN_WORDS);
  const groups = Map.groupBy(
    worded.flatMap((one) => [...one.words].map((word) => ({ ...one, word }))),
    ({ word }) => word,
  );
  const countOf = (word: string) => groups.get(word)?.length ?? 0;
  // A title is looked up by its rarest word: the others may stand in a whole shop's titles.
  const rarestOf = (words: Words) =>
    [...words].reduce((one, other) => (countOf(other) < countOf(one) ? other : one));
  const groupsByRarest = Map.groupBy(worded, ({ words }) => rarestOf(words));
  return (title) => {
    const words = wordsOf(title);
    if (words.size < MIN_WORDS) return [];
    const sayingMore = groups.get(rarestOf(words)) ?? [];
    const sayingLess = [...words].flatMap((word) => groupsByRarest.get(word) ?? []);
    const found = [
      ...sayingMore.filter((one) => isWithin(words, one.words)),
      ...sayingLess.filter((one) => isWithin(one.words, words)),
    ];
    return [...new Set(found.map(({ thing }) => thing))];
  };
}

/** Whether one of them says all that the other says. */
export function shareWords(...titles: readonly [string, string]): boolean {
  const [one, other] = titles.map(wordsOf) as [Words, Words]; // of two titles
  return isWithin(one, other) || isWithin(other, one);
}

type Words = ReadonlySet<string>;

const isWithin = (words: Words, others: Words): boolean =>
  words.size <= others.size && [...words].every((word) => others.has(word));

/** They say how a thing is sold, and on each marketplace something else. */
const SELLING_WORDS =
  /新品|未使用|極?美品|送料(?:無料|込み?)|(?:大幅)?値下げ(?:中|しました)?|即購入(?:可|ok)|匿名配送/gv;

/** Without particles, such as "の". A number is a word of its own, also in "26cm". */
function wordsOf(title: string): Words {
  const text = title
    .normalize('NFKC')
    .toLowerCase()
    .replace(SELLING_WORDS, ' ')
    .replace(/(?<=\p{N})(?=\p{L})|(?<=\p{L})(?=\p{N})/gv, ' ');
  const words = [...SEGMENTER.segment(text)].filter(
    ({ isWordLike, segment }) => isWordLike && !/^\p{Script=Hiragana}$/v.test(segment),
  );
  return new Set(words.map(({ segment }) => segment));
}
