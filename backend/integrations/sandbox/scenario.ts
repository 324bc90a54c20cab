/**
 * What the stand-in of an outside service answers. Somebody who tries out the shop can choose another answer of the
 * real service, to see how the shop takes it; the first one is that of an ordinary day.
 */
export class Scenario<Answer extends string = string> {
  readonly service: string;
  readonly outcomes: readonly Answer[];
  current: Answer;

  constructor(service: string, answers: readonly [Answer, ...Answer[]]) {
    this.service = service;
    this.outcomes = answers;
    this.current = answers[0];
  }

  choose(answer: string): void {
    this.current = this.outcomes.find(known => known === answer) ?? this.current;
  }
}
