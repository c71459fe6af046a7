import { type ComponentProps, type Ref, useEffect, useRef, useState } from 'react';
import { type Location, useInRouterContext, useLocation } from 'react-router';
import {
  isArrivedAtSection,
  SECTION_ARRIVAL_FRAME_MILLISECONDS,
  sectionArrivalScrollBehaviorOf,
} from '#screens/catalogue/lists/sectionArrivalPolicy.ts';

type SectionArrivalFrameInputs = Omit<ComponentProps<'section'>, 'id' | 'ref'> & {
  /** The element's id. An address that ends with "#" and it leads here. */
  readonly sectionMark: string;
  readonly elementKind?: 'article' | 'div' | 'fieldset' | 'li' | 'section';
};

/** A part of a screen that a link can lead to: it comes into view, and is framed for a moment. */
export function SectionArrivalFrame(inputs: SectionArrivalFrameInputs) {
  return useInRouterContext() ? <SectionInAddress {...inputs} /> : <Section {...inputs} />;
}

function SectionInAddress({ sectionMark, className = '', ...inputs }: SectionArrivalFrameInputs) {
  const location = useLocation();
  // The router gives a new location each time, also when the same link is followed again.
  const arrival = isArrivedAtSection(location.hash, sectionMark) ? location : null;
  const [endedArrival, setEndedArrival] = useState<Location | null>(null);
  const section = useRef<HTMLElement>(null);
  useEffect(() => {
    if (!arrival) return;
    const isReducedMotion = matchMedia('(prefers-reduced-motion: reduce)').matches;
    section.current?.scrollIntoView({
      block: 'start',
      behavior: sectionArrivalScrollBehaviorOf(isReducedMotion),
    });
    const timer = setTimeout(() => setEndedArrival(arrival), SECTION_ARRIVAL_FRAME_MILLISECONDS);
    return () => clearTimeout(timer);
  }, [arrival]);
  const isFramed = arrival !== null && arrival !== endedArrival;
  return (
    <Section
      {...inputs}
      sectionMark={sectionMark}
      sectionRef={section}
      data-arrived-section={isFramed || undefined}
      className={`${className} scroll-mt-2 transition-shadow duration-300 ${isFramed ? 'ring-2 ring-accent ring-offset-2 forced-colors:outline-2' : ''}`}
    />
  );
}

function Section({
  sectionMark,
  elementKind = 'section',
  sectionRef,
  ...attributes
}: SectionArrivalFrameInputs & { readonly sectionRef?: Ref<HTMLElement> }) {
  // Its attributes are those that all kinds share.
  const Element = elementKind as 'section';
  return <Element id={sectionMark} ref={sectionRef} {...attributes} />;
}
