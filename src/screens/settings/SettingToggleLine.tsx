import type { ComponentProps } from 'react';
import { OnOffToggle } from '#screens/kit/basics/OnOffToggle.tsx';

/** A switch among the lines of a summary list. */
export function SettingToggleLine(inputs: ComponentProps<typeof OnOffToggle>) {
  return (
    <li className="px-3">
      <OnOffToggle {...inputs} />
    </li>
  );
}
