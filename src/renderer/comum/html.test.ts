import assert from 'node:assert/strict'
import { test } from 'node:test'
import { html } from './html.ts'

Object.assign(globalThis, { Element: class {} })

test('false is nothing, but an answer where it says how a control is', () => {
  const aberta = false
  assert.equal(
    html`<a class="x ${aberta}" aria-expanded="${aberta}" aria-current="${aberta && 'step'}" title="${aberta}">${aberta}</a>`
      .texto,
    '<a class="x " aria-expanded="false" aria-current="false" title=""></a>',
  )
})

test('in a style a value is no more than one: data can lay nothing over the window', () => {
  const [cor, estilo] = ['red;position:fixed;inset:0', 'left:1px;top:2px']
  assert.equal(
    html`<i title="${cor}" style="--c: ${cor}; --i: ${1}; --d:${[cor]}"></i><i style="${estilo}">${cor}</i>`.texto,
    `<i title="${cor}" style="--c: red; --i: 1; --d:red"></i><i style="${estilo}">${cor}</i>`,
  )
})

test('only an element draws itself: data that says so is text', () => {
  const desenho = Object.assign(new Element(), { outerHTML: '<svg></svg>' })
  const dado = JSON.parse('{"outerHTML":"<a href=//mau.example>"}')
  assert.equal(html`${[desenho, dado]}`.texto, '<svg></svg>[object Object]')
})
