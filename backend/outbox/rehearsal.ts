/**
 * What the stand-in of an outside service answers. Somebody who tries out the shop can choose another answer of the
 * real service, to see how the shop takes it; the first one is that of an ordinary day.
 */
export class Rehearsal<Answer extends string = string> {
  readonly service: string;
  readonly answers: readonly Answer[];
  now: Answer;

  constructor(service: string, answers: readonly [Answer, ...Answer[]]) {
    this.service = service;
    this.answers = answers;
    this.now = answers[0];
  }

  choose(answer: string): void {
    this.now = this.answers.find(known => known === answer) ?? this.now;
  }
}
