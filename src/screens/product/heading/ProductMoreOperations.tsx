import { MoreOperationsMenu } from '#screens/kit/operations/MoreOperationsMenu.tsx';

export type HeadingBandOperation = {
  readonly label: string;
  readonly isDangerous?: boolean;
  readonly onSelect: () => void;
};

export function ProductMoreOperations({
  operations,
}: {
  readonly operations: readonly HeadingBandOperation[];
}) {
  return (
    <MoreOperationsMenu
      title="ほかの操作"
      operations={operations.map(({ label, isDangerous = false, onSelect }) => ({
        label,
        isDestructive: isDangerous,
        onSelect,
      }))}
    />
  );
}
