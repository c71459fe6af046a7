/** How long a section stays framed after the seller arrived at it. */
export const SECTION_ARRIVAL_FRAME_MILLISECONDS = 2000;

/** Whether the address's fragment (with its "#", or empty) points at the section. */
export function isArrivedAtSection(fragment: string, sectionMark: string): boolean {
  return sectionMark !== '' && fragment === `#${sectionMark}`;
}

export function sectionArrivalScrollBehaviorOf(isReducedMotion: boolean): 'auto' | 'smooth' {
  return isReducedMotion ? 'auto' : 'smooth';
}
