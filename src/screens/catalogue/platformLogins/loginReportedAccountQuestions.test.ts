import { expect, test } from 'vitest';
import { LoginReportOutcomeKind } from '#executor/jobs/login/loginReportsForScreen.ts';
import { LoginStatus } from '#executor/jobs/shared/loginStatePolicy.ts';
import {
  type DeclinedAccount,
  LoginReportedAccountQuestions,
} from './loginReportedAccountQuestions.ts';

const platformCode = 'RAKUMA';
const loginOf = (externalAccountId: string, outcomeKind = LoginReportOutcomeKind.ADDABLE) => ({
  platformCode,
  loggedInAccount: { externalAccountId, displayName: '皿屋' },
  outcomeKind,
  inUseDisplayName: null,
});

function startedWith(memory: { accounts: readonly DeclinedAccount[] }) {
  return new LoginReportedAccountQuestions({
    readDeclinedAccounts: () => memory.accounts,
    writeDeclinedAccounts: (accounts) => {
      memory.accounts = accounts;
    },
  });
}

test('a declined account is not asked about again, until another one logs in', () => {
  const memory = { accounts: [] as readonly DeclinedAccount[] };
  const store = startedWith(memory);
  store.rememberLoginReport(loginOf('7'));
  const question = store.readAccountQuestion(platformCode);
  if (question) store.declineAccountQuestion(platformCode, question);
  expect(memory.accounts).toEqual([{ platformCode, externalAccountId: '7' }]);

  const restarted = startedWith(memory);
  restarted.rememberLoginReport(loginOf('7'));
  expect(restarted.readAccountQuestion(platformCode)).toBeNull();
  expect(restarted.readReportedAccountQuestion(platformCode)).toEqual(question);
  // Another seller has taken the account since: that is another question.
  restarted.rememberLoginReport(loginOf('7', LoginReportOutcomeKind.IN_USE_BY_OTHER_SELLER));
  expect(restarted.readAccountQuestion(platformCode)).not.toBeNull();

  restarted.rememberLoginReport(loginOf('8'));
  expect(memory.accounts).toEqual([]);
});

test('closing a question leaves one that was reported again since', () => {
  const store = new LoginReportedAccountQuestions();
  store.rememberLoginReport(loginOf('7'));
  const question = store.readAccountQuestion(platformCode);
  store.rememberLoginReport(loginOf('7'));
  if (question) store.closeAccountQuestion(platformCode, question);
  const reportedAgain = store.readAccountQuestion(platformCode);
  expect(reportedAgain).toEqual(question);
  if (reportedAgain) store.closeAccountQuestion(platformCode, reportedAgain);
  expect(store.readAccountQuestion(platformCode)).toBeNull();
});

test('a logout forgets the question, an unknown status only the status', () => {
  const store = new LoginReportedAccountQuestions();
  store.rememberLoginReport(loginOf('7'));
  store.rememberLoginReport({ platformCode, loginStatus: null });
  expect(store.readLoginStatus(platformCode)).toBeNull();
  expect(store.readAccountQuestion(platformCode)).not.toBeNull();
  store.rememberLoginReport({ platformCode, loginStatus: LoginStatus.LOGGED_OUT });
  expect(store.readAccountQuestion(platformCode)).toBeNull();
});

test('works on when its memory is broken', () => {
  const broken = () => {
    throw new Error('storage is full');
  };
  const store = new LoginReportedAccountQuestions({
    readDeclinedAccounts: broken,
    writeDeclinedAccounts: broken,
  });
  let changeCount = 0;
  const stopListening = store.listenForAccountQuestionChange(() => {
    changeCount += 1;
  });
  store.forgetDeclinedAccounts();
  stopListening();
  store.forgetDeclinedAccounts();
  expect(changeCount).toBe(1);
});
