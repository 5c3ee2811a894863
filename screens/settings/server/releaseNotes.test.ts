/*
 * Pins down how the parser reads small samples of release notes. Two helpers flatten its nested
 * result into short strings, so that a table row can state input and outcome side by side. The
 * first table feeds single lines to parseInline, the second whole notes to parseReleaseNotes.
 * Samples that must stay plain text count as much as those that turn into something.
 */
import { expect, it } from 'vitest';
import { type Block, type Inline, parseInline, parseReleaseNotes } from './releaseNotes';

/** Parts as text, each but plain text in its own brackets. */
const inline = (parts: Inline[]) =>
  parts.map((part) => {
    if (part.kind === 'text') return part.text;
    return `<${part.kind} ${part.text}${part.kind === 'link' ? ` → ${part.url}` : ''}>`;
  });

// A link's address is expected as URL writes it, so a bare host gains a closing slash. An address
// that isn't http or https leaves its whole source as text.
it.each([
  ['see [notes](https://a.example/x).', ['see ', '<link notes → https://a.example/x>', '.']],
  ['[x](javascript:alert(1))', ['[x](javascript:alert(1))']],
  ['<img src=x onerror=alert(1)>', ['<img src=x onerror=alert(1)>']],
  ['**[b](https://a.example)**', ['<bold [b](https://a.example)>']],
  ['[**b**](https://a.example)', ['<link **b** → https://a.example/>']],
  ['a_snake_case_name and 2*3*4', ['a_snake_case_name and 2*3*4']],
  ['(*soft*) _too_ `x *y*`', ['(', '<italic soft>', ') ', '<italic too>', ' ', '<code x *y*>']],
  ['(https://a.example/b).', ['(', '<link https://a.example/b → https://a.example/b>', ').']],
  ['*soft*er and *soft*}', ['*soft*er and ', '<italic soft>', '}']],
  ['', []],
])('%j reads as %j', (text, parts) => {
  expect(inline(parseInline(text))).toEqual(parts);
});

/**
 * Items of a list are flattened into one array after a leading 1 or '-', which tells ordered from
 * bulleted.
 */
const block = (one: Block): unknown => {
  if (one.kind === 'code') return `code ${one.text}`;
  if (one.kind === 'list') return [one.ordered ? 1 : '-', ...one.items.flatMap(inline)];
  return `${one.kind === 'heading' ? `h${one.level} ` : ''}${inline(one.parts).join('')}`;
};

// Four hashes give h3 because levels stop at 3, while seven match no heading and stay a paragraph.
it.each([
  ['# One #\n#### Four\n####### seven', ['h1 One', 'h3 Four', '####### seven']],
  ['one\r\n> two\n---\nthree', ['one two', 'three']],
  ['1. first\n- second\n  goes on\nafter', [[1, 'first'], ['-', 'second goes on'], 'after']],
  ['```sh\n# kept\n\n  ```\ntext', ['code # kept\n', 'text']],
  ['~~~\nopen to the end\n', ['code open to the end\n']],
  ['text\n* item\n* * *', ['text', ['-', 'item']]],
])('%j is laid out as %j', (notes, blocks) => {
  expect(parseReleaseNotes(notes).map(block)).toEqual(blocks);
});

// The sample holds 900 one-line paragraphs, well past the cap.
it('ends long notes after 400 blocks', () => {
  expect(parseReleaseNotes('a\n\n'.repeat(900))).toHaveLength(400);
});
