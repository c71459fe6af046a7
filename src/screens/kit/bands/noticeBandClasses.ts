import { NoticeBandEdge, NoticeBandTone } from '#screens/catalogue/bands/noticeBandPolicy.ts';

const toneClass: Readonly<Record<NoticeBandTone, string>> = {
  [NoticeBandTone.ATTENTION]: 'border-warning-line bg-warning-ground text-warning',
  [NoticeBandTone.DANGER]: 'border-danger-line bg-danger-ground text-danger',
  [NoticeBandTone.PLAIN]: 'border-line-strong bg-fill text-ink',
};

const edgeClass: Readonly<Record<NoticeBandEdge, string>> = {
  [NoticeBandEdge.BOXED]: 'rounded-lg border',
  [NoticeBandEdge.FRAME_STRIP]: 'border-b',
};

/** The look of a band across its place. What stands in the band follows the band's width. */
export function noticeBandClassOf(tone: NoticeBandTone, edge: NoticeBandEdge): string {
  return `@container w-full text-sm ${edgeClass[edge]} ${toneClass[tone]}`;
}

/** The look of a band that is as wide as its content. */
export const noticeChipClass: Readonly<Record<NoticeBandTone, string>> = {
  [NoticeBandTone.ATTENTION]:
    'border-warning/50 bg-warning-ground text-warning hover:border-warning hover:text-warning-strong',
  [NoticeBandTone.DANGER]:
    'border-danger/50 bg-danger-ground text-danger hover:border-danger hover:text-danger-strong',
  [NoticeBandTone.PLAIN]: 'border-mark bg-fill text-ink-soft hover:border-ink-soft hover:text-ink',
};
