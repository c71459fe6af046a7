import type { HttpReply, HttpRequest, HttpSending } from './httpSending.ts';
import {
  reportServerCondition,
  type SelvioServerClientSettings,
  type ServerConditionReporting,
  serverExchangeOf,
  versionHeadersOf,
} from './selvioServerClient.ts';
import { readServerAnswer } from './serverAnswer.ts';
import {
  type ServerContractAgreement,
  ServerContractAgreementKind,
  serverContractAgreementOf,
} from './serverContractAgreement.ts';

/** Asks the server which version of the interface it speaks, until that is ours. */
export class ServerContractGate {
  readonly #httpSending: HttpSending;
  readonly #settings: SelvioServerClientSettings;
  /** Hears of required updates and maintenance from the gate too: until the agreement nothing else is asked. */
  readonly #conditionReporting: ServerConditionReporting;
  #reading: Promise<ServerContractAgreement> | null = null;

  constructor(
    httpSending: HttpSending,
    settings: SelvioServerClientSettings,
    conditionReporting: ServerConditionReporting = {},
  ) {
    this.#httpSending = httpSending;
    this.#settings = settings;
    this.#conditionReporting = conditionReporting;
  }

  readAgreement(): Promise<ServerContractAgreement> {
    this.#reading ??= this.#askServer();
    return this.#reading;
  }

  async #askServer(): Promise<ServerContractAgreement> {
    const reply = await this.#httpSending.sendHttpRequest({
      method: 'GET',
      url: `${this.#settings.apiBaseUrl}/api/server-contract/`,
      headers: versionHeadersOf(this.#settings),
      body: null,
    });
    const exchange = serverExchangeOf(reply);
    reportServerCondition(exchange, this.#conditionReporting);
    const agreement = serverContractAgreementOf(readServerAnswer(exchange));
    // The next call asks again: something in front of the server may have answered for it.
    if (agreement.kind !== ServerContractAgreementKind.AGREED) this.#reading = null;
    return agreement;
  }
}

/** Sends nothing to a server that does not speak our version of the interface. */
export class ContractGatedHttpSending implements HttpSending {
  readonly #contractGate: ServerContractGate;
  readonly #httpSending: HttpSending;

  constructor(contractGate: ServerContractGate, httpSending: HttpSending) {
    this.#contractGate = contractGate;
    this.#httpSending = httpSending;
  }

  async sendHttpRequest(request: HttpRequest): Promise<HttpReply> {
    const agreement = await this.#contractGate.readAgreement();
    return agreement.kind === ServerContractAgreementKind.AGREED
      ? this.#httpSending.sendHttpRequest(request)
      : { isReached: false };
  }
}
