export function VariationTextSendingNoteList({
  notes,
  className,
}: {
  readonly notes: readonly string[];
  readonly className: string;
}) {
  if (notes.length === 0) return null;
  return (
    <ul className={className}>
      {notes.map((note) => (
        <li key={note}>{note}</li>
      ))}
    </ul>
  );
}
