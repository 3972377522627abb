import { OoxmlTransformer } from "@zorvy/ooxml-transformer";
import { dataSerialize, get } from "@zorvy/xsd-types";
import {
  type ModelTreeNode,
  OMathElementNode,
  OMathFractionNode,
  OMathNode,
  OMathParaNode,
  OMathRadicalNode,
  OMathScriptNode,
  OMathTextNode,
} from "@zorvy/zizove";

const NAMESPACE = "http://schemas.openxmlformats.org/officeDocument/2006/math";

/** Part of an equation as a node, and as it is saved. */
interface Part {
  readonly node: ModelTreeNode;
  readonly markup: string;
}

function part(tag: string, node: ModelTreeNode, children: readonly Part[], properties = ""): Part {
  for (const child of children) node.append(child.node);
  return { node, markup: `<m:${tag}>${properties}${children.map(({ markup }) => markup).join("")}</m:${tag}>` };
}

const text = (value: string) => part("r", OMathTextNode.new({ value }), [], `<m:t xml:space="preserve">${value}</m:t>`);
const place = (elementType: string, ...parts: Part[]) =>
  part(elementType, OMathElementNode.new({ elementType }), parts);

/** Returns an equation with the formula for quadratic equations. */
export async function sampleEquation(): Promise<OMathParaNode> {
  const square = part("sSup", new OMathScriptNode(), [place("e", text("b")), place("sup", text("2"))]);
  const radicand = place("e", square, text(" − 4ac"));
  const root = part(
    "rad",
    new OMathRadicalNode(),
    [place("deg"), radicand],
    '<m:radPr><m:degHide m:val="1"/></m:radPr>',
  );
  const fraction = part("f", new OMathFractionNode(), [place("num", text("−b ± "), root), place("den", text("2a"))]);
  const { node: equation, markup } = part("oMath", new OMathNode(), [text("x = "), fraction]);
  const element = await new OoxmlTransformer().parseXML(`<m:oMathPara xmlns:m="${NAMESPACE}">${markup}</m:oMathPara>`);
  const node = new OMathParaNode();
  node.formula = equation as OMathNode;
  node.unsupported = dataSerialize(element, get("m:CT_OMathPara"));
  return node;
}
