export const SYSTEM_CLOCK = { now: () => new Date() };
