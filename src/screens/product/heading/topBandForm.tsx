import { createContext, type ReactNode, useContext } from 'react';

/** The parts of the top band that are drawn in one place. A narrow frame takes them into its top bar. */
export enum TopBandForm {
  WHOLE_BAND = 'wholeBand',
  HEADING_WITH_STATUS = 'headingWithStatus',
  HEADING_READ_ALOUD = 'headingReadAloud',
  STATUS_BESIDE_FRAME_TITLE = 'statusBesideFrameTitle',
  MORE_OPERATIONS = 'moreOperations',
}

const HandedDownForm = createContext(TopBandForm.WHOLE_BAND);

export function TopBandFormProvider({
  form,
  children,
}: {
  readonly form: TopBandForm;
  readonly children: ReactNode;
}) {
  return <HandedDownForm value={form}>{children}</HandedDownForm>;
}

export function useTopBandForm(): TopBandForm {
  return useContext(HandedDownForm);
}
