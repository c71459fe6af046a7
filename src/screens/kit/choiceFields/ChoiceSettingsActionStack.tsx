import type { ReactNode } from 'react';

type ChoiceSettingsActionStackInputs = {
  readonly choice: ReactNode;
  /** What the choice needs to be set. */
  readonly settings: ReactNode;
  readonly action: ReactNode;
};

export function ChoiceSettingsActionStack({
  choice,
  settings,
  action,
}: ChoiceSettingsActionStackInputs) {
  return (
    <div data-choice-settings-action-stack="" className="@container">
      <div className="flex flex-col gap-4">
        <div data-stack-step="choice" className="min-w-0">
          {choice}
        </div>
        <div data-stack-step="settings" className="min-w-0">
          {settings}
        </div>
        <div data-stack-step="action" className="min-w-0 self-end">
          {action}
        </div>
      </div>
    </div>
  );
}
