/** Whether the answer says that the server is under maintenance. */
export function isMaintenanceAnswer(httpStatus: number | null, answerBody: unknown): boolean {
  const { code }: Readonly<Record<string, unknown>> = Object(answerBody);
  return httpStatus === 503 && code === 'maintenance';
}
