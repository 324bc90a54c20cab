/**
 * The outcome that a fake external service simulates. A tester can select any outcome of the real service to see
 * how the app handles it. The first outcome is the success case and the default.
 */
export class Scenario<Outcome extends string = string> {
  readonly service: string;
  readonly outcomes: readonly Outcome[];
  current: Outcome;

  constructor(service: string, outcomes: readonly [Outcome, ...Outcome[]]) {
    this.service = service;
    this.outcomes = outcomes;
    this.current = outcomes[0];
  }

  select(outcome: string): void {
    this.current = this.outcomes.find(known => known === outcome) ?? this.current;
  }
}
