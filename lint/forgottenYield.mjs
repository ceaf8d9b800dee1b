// Finds effects that stand alone on a line, so that nobody runs them. Only their type tells them from plain calls.
import { relative } from 'node:path';
import { TypeId } from 'effect/Effect';
import * as Ast from 'typescript/ast';
import { API } from 'typescript/sync';

const api = new API();
const [{ program, checker }] = api.createSnapshot({ openProjects: ['tsconfig.web.json'] }).getProjects();

const isAssignment = (node) => Ast.isBinaryExpression(node) && Ast.isAssignmentOperator(node.operatorToken.kind);
const isUsed = (node) => Ast.isYieldExpression(node) || Ast.isAwaitExpression(node) || isAssignment(node);
const isEffect = (type) => (type.getTypes?.() ?? [type]).some((one) => one.getProperty(TypeId));

for (const name of program.getRootFileNames()) {
  const file = program.getSourceFile(name);
  const alone = [];
  const visit = (node) => {
    if (Ast.isExpressionStatement(node) && !isUsed(node.expression)) alone.push(node.expression);
    node.forEachChild(visit);
  };
  visit(file);
  for (const [index, type] of checker.getTypeAtLocation(alone).entries()) {
    if (!isEffect(type)) continue;
    const { line, character } = file.getLineAndCharacterOfPosition(alone[index].getStart(file));
    console.error(
      `${relative('.', name)}:${line + 1}:${character + 1} This effect never runs. Put \`yield*\` before it, or return it.`,
    );
    process.exitCode = 1;
  }
}
api.close();
