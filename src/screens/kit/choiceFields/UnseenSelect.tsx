import { cn } from '#screens/kit/basics/cn.ts';

/** The system's own list of choices, over a control that is drawn around it. */
export function UnseenSelect<Value extends string>({
  accessibleName,
  value,
  choices,
  onChoose,
  className,
}: {
  readonly accessibleName: string;
  readonly value: Value;
  readonly choices: readonly { readonly value: Value; readonly label: string }[];
  readonly onChoose: (value: Value) => void;
  /** Places the select over its control. */
  readonly className: string;
}) {
  const isAmongChoices = choices.some((choice) => choice.value === value);
  return (
    <select
      aria-label={accessibleName}
      value={value}
      onChange={(event) => {
        const choice = choices.find((one) => one.value === event.target.value);
        if (choice) onChoose(choice.value);
      }}
      className={cn('absolute text-base opacity-0', className)}
    >
      {/* Without this option the first choice would count as chosen, and could not be chosen. */}
      {!isAmongChoices && <option value={value} hidden />}
      {choices.map((choice) => (
        <option key={choice.value} value={choice.value}>
          {choice.label}
        </option>
      ))}
    </select>
  );
}
