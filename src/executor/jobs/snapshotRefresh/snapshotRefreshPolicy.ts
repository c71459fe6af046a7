export enum SnapshotRefreshStatusKind {
  READING = 'READING',
  READ = 'READ',
  NOT_READ = 'NOT_READ',
  SKIPPED = 'SKIPPED',
}
