import { ArrayTreeDataProvider } from 'zqs/zqarraytreedataprovider';

/** What a plant spends on its machines, as a tree of halls, lines, machines and kinds of costs. */

export interface PlantCost {
  id: string;
  label: string;
  /** In thousands a year. */
  value: number;
  color: string;
  shortDesc: string;
  nodes?: PlantCost[];
}

const HALLS = ['Hall 1', 'Hall 2', 'Hall 3', 'Yard'];
const LINES = ['Casting', 'Pressing', 'Welding', 'Painting', 'Assembly', 'Packing'];
const KINDS = ['Power', 'Repairs', 'Wear', 'Staff', 'Lease'];

/** From less than last year to more. */
const COLORS = ['#0a6aa1', '#5b9bc0', '#b9c7d1', '#e0a37a', '#b84f0b'];

function toColor(change: number): string {
  return COLORS[Math.min(Math.floor(change * COLORS.length), COLORS.length - 1)];
}

function describe(name: string, value: number): string {
  return `${name}: ${Math.round(value)} k`;
}

function makeNode(id: string, label: string, nodes: PlantCost[]): PlantCost {
  const value = nodes.reduce((sum, node) => sum + node.value, 0);
  return { id, label, value, color: '#8796a1', shortDesc: describe(label, value), nodes };
}

/** @param count about how many nodes there are */
export function makeCosts(count: number): PlantCost[] {
  const machines = Math.max(Math.round(count / HALLS.length / LINES.length / (KINDS.length + 1)), 1);
  return HALLS.map((hall, h) => {
    const lines = LINES.map((line, l) => {
      const nodes = Array.from({ length: machines }, (_, m) => {
        const name = `${line[0]}${h + 1}${l + 1}${m + 1}`;
        const kinds = KINDS.map((kind) => {
          const value = 5 + Math.random() ** 3 * 200;
          const color = toColor(Math.random());
          const id = `${name} ${kind}`;
          return { id, label: kind, value, color, shortDesc: describe(id, value) };
        });
        return makeNode(name, name, kinds);
      });
      return makeNode(`${hall} ${line}`, line, nodes);
    });
    return makeNode(hall, hall, lines);
  });
}

/** Lets each cost rise or fall a little, as live data do. */
export function driftCosts(costs: readonly PlantCost[]): PlantCost[] {
  return costs.map((cost) => {
    if (cost.nodes) return makeNode(cost.id, cost.label, driftCosts(cost.nodes));
    const value = cost.value * (0.98 + Math.random() * 0.04);
    return { ...cost, value, shortDesc: describe(cost.id, value) };
  });
}

interface Plant {
  name: string;
  /** How many people work there. */
  staff: number;
  color: string;
  isOpen: boolean;
  children?: Plant[];
}

function makePlant(name: string, color: string, staff: number | Plant[], isOpen = true): Plant {
  if (typeof staff === 'number') return { name, staff, color, isOpen };
  const sum = staff.reduce((total, plant) => total + plant.staff, 0);
  return { name, staff: sum, color, isOpen, children: staff };
}

/** The plants of a company by country, as rows of a tree. */
export function makePlants(): ArrayTreeDataProvider<string, Plant> {
  const norway = [
    makePlant('Bergen', '#0a6aa1', 120),
    makePlant('Oslo', '#0a6aa1', 80, false),
    makePlant('Narvik', '#0a6aa1', 30),
  ];
  const spain = [makePlant('Bilbao', '#b84f0b', 90), makePlant('Vigo', '#b84f0b', 45)];
  const japan = [makePlant('Nagoya', '#00745a', 70), makePlant('Kobe', '#00745a', 35, false)];
  const countries = [
    makePlant('Norway', '#0a6aa1', norway),
    makePlant('Spain', '#b84f0b', spain),
    makePlant('Japan', '#00745a', japan),
  ];
  const rows = [makePlant('All plants', '#4d5a64', countries)];
  return new ArrayTreeDataProvider<string, Plant>(rows, { keyAttributes: 'name' });
}
