/** For steps that read and write the same thing. One that fails holds up no other. */
export class Turns {
  #last: Promise<unknown> = Promise.resolve();

  take<Answer>(step: () => Promise<Answer>): Promise<Answer> {
    const answer = this.#last.then(step);
    this.#last = answer.catch(() => {});
    return answer;
  }
}
