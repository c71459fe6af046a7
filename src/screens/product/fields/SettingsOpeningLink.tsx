import { ChevronRightIcon, SettingsIcon } from 'lucide-react';
import {
  buttonLinkClass,
  buttonSecondaryClass,
  buttonSizeClass,
} from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { focusRingClass } from '#screens/kit/basics/controlClasses.ts';
import { useIsPhoneWidth } from '#screens/kit/conditions/widthConditions.tsx';
import { LinkConfirmingLeaving } from '#screens/navigation/leaving/LinkConfirmingLeaving.tsx';

export type SettingsWay = {
  readonly destinationPath: string;
  /** The place of the product screen to which going back leads. */
  readonly returnPath: string;
};

type SettingsOpeningLinkInputs = {
  readonly way: SettingsWay;
  readonly label: string;
  /** Which part of the settings opens. */
  readonly destinationText: string;
  /** Stands beside the link where there is room. */
  readonly wideExplanationText?: string;
};

export function SettingsOpeningLink({
  way: { destinationPath, returnPath },
  label,
  destinationText,
  wideExplanationText,
}: SettingsOpeningLinkInputs) {
  if (useIsPhoneWidth()) {
    return (
      <LinkConfirmingLeaving
        to={destinationPath}
        returnPath={returnPath}
        className={cn('flex min-h-11 items-center gap-2 rounded-lg py-2 text-sm', focusRingClass)}
      >
        <SettingsIcon aria-hidden="true" className="size-4 shrink-0 text-mark" />
        <span className="flex min-w-0 flex-1 flex-col">
          <span className="font-medium">{label}</span>
          <span className="text-xs text-ink-faint">{destinationText}</span>
        </span>
        <ChevronRightIcon aria-hidden="true" className="size-4 shrink-0 text-mark" />
      </LinkConfirmingLeaving>
    );
  }
  return (
    <div className="flex items-center gap-4">
      {wideExplanationText !== undefined && (
        <p className="min-w-0 text-xs text-ink-faint">{wideExplanationText}</p>
      )}
      <LinkConfirmingLeaving
        to={destinationPath}
        returnPath={returnPath}
        className={cn(buttonLinkClass, 'ml-auto shrink-0')}
      >
        <SettingsIcon aria-hidden="true" />
        {label}
        <ChevronRightIcon aria-hidden="true" />
      </LinkConfirmingLeaving>
    </div>
  );
}

export function ChangeSellerDefaultsLink(inputs: Omit<SettingsOpeningLinkInputs, 'label'>) {
  return <SettingsOpeningLink {...inputs} label="既定を変更する" />;
}

/** For a default that nobody has set yet. */
export function SetSellerDefaultsLink({
  way: { destinationPath, returnPath },
}: Pick<SettingsOpeningLinkInputs, 'way'>) {
  return (
    <LinkConfirmingLeaving
      to={destinationPath}
      returnPath={returnPath}
      className={cn(buttonSecondaryClass, buttonSizeClass.medium, 'w-full')}
    >
      <SettingsIcon aria-hidden="true" />
      既定を設定する
    </LinkConfirmingLeaving>
  );
}

/** Says where default values come from. Wider screens say it beside the link. */
export function SellerDefaultsLead({ text }: { readonly text: string }) {
  return useIsPhoneWidth() ? <p className="text-xs text-ink-faint">{text}</p> : null;
}
