/*
 * Puts the line the venue refused above a catalogue whose offers can be picked in its place.
 * Without a chosen replacement in the buyer state it draws a gate.
 */
import { BuyerReplacementGate } from '../../buyer/problems/problem_cards';
import { BuyerResolutionProduct } from '../../buyer/problems/resolution_product';
import { CataloguePage, useBrowsingProps } from '../shopping/browsing_pages';
import { useBuyerState, useWorkspace } from '../workspace_context';
import { pickReplacement } from './problem_flows';

/** The refused line, and the venue's offers under it. */
export function ReplacePage() {
  const { workspace, language } = useWorkspace();
  const browsing = useBrowsingProps();
  const replacement = useBuyerState((state) => state.replacement);
  if (!replacement) return <BuyerReplacementGate language={language} />;
  // The scope joins actor, generation and case as JSON, so two different triples cannot run
  // together into one string.
  return (
    <>
      <BuyerResolutionProduct
        {...browsing}
        compact
        line={replacement.line}
        scope={JSON.stringify([browsing.actor, browsing.generation, replacement.caseId])}
      />
      <CataloguePage onReplacement={(offer) => pickReplacement(workspace, offer)} />
    </>
  );
}
